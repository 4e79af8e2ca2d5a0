import { StyleSheet, Text, View } from 'react-native';

import { SystemSymbol } from '../../platform/systemSymbol';
import { useIOSDesign } from './design';

const symbols = {
  plaza: 'square.grid.2x2',
  communities: 'person.2',
  publish: 'square.and.pencil',
  notifications: 'bell',
  account: 'person.crop.circle',
  back: 'chevron.left',
  chevron: 'chevron.right',
  down: 'chevron.down',
  course: 'play.rectangle',
  post: 'doc.text',
  activity: 'calendar',
  wallet: 'creditcard',
  settings: 'gearshape',
  lock: 'lock.shield',
  check: 'checkmark.circle.fill',
  warning: 'exclamationmark.circle',
  search: 'magnifyingglass',
  close: 'xmark',
  order: 'bag',
  receipt: 'doc.text',
  refund: 'arrow.uturn.backward',
  heart: 'heart',
  comment: 'bubble.right',
  share: 'square.and.arrow.up',
  member: 'person.2',
  manage: 'slider.horizontal.3',
  play: 'play.fill',
  more: 'ellipsis',
  bookmark: 'bookmark',
} as const;

export type IOSSymbolName = keyof typeof symbols;

/** Only a picture: the control that holds it carries the label. */
export function IOSSymbol({
  name,
  size = 22,
  color,
}: {
  name: IOSSymbolName;
  size?: number;
  color?: string;
}) {
  const { secondaryText } = useIOSDesign().theme.colors;
  const tint = color ?? secondaryText;
  return (
    <View aria-hidden style={[styles.square, { width: size, height: size }]}>
      <SystemSymbol
        name={symbols[name]}
        size={size}
        color={tint}
        fallback={<Text style={{ color: tint }}>•</Text>}
      />
    </View>
  );
}

const styles = StyleSheet.create({ square: { alignItems: 'center', justifyContent: 'center' } });
