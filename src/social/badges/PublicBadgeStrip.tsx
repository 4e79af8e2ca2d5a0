import { type GestureResponderEvent, StyleSheet } from 'react-native';

import { dialogs } from '../../platform/dialogs';
import { Pressable } from '../../ui/Pressable';
import { socialTokens } from '../../ui/tokens';
import { BadgeImage } from './BadgeImage';
import { type PublicBadge, publicCertificationItems } from './publicBadges';

export interface PublicBadgeStripProps {
  badges: unknown;
  /** The names that the badges belong to. */
  publisher: string;
  community: string;
  size?: number;
}

const touchTarget = socialTokens.touchTarget.android;
const gap = 4;

/** The checked facts about a publisher and a community, as a row of small pictures that explain themselves. */
export function PublicBadgeStrip(props: PublicBadgeStripProps) {
  const { badges, publisher, community, size = 20 } = props;
  const items = publicCertificationItems(badges);
  if (items.length === 0) return null;
  const labelOf = ({ scope, label }: PublicBadge) =>
    `${scope === 'publisher' ? `发布者「${publisher}」` : `社群「${community}」`} · ${label}`;
  const explain = (event: GestureResponderEvent) => {
    event.stopPropagation();
    const message = items.map((item) => `${labelOf(item)}\n${item.explanation}`).join('\n\n');
    void showExplanation('身份与认证说明', message);
  };
  return (
    <Pressable
      role="button"
      aria-label={items.map(labelOf).join('；')}
      accessibilityHint="查看全部身份、认证与榜单说明"
      onPress={explain}
      style={[
        styles.strip,
        {
          width: Math.max(touchTarget, items.length * (size + gap) - gap),
          // As high as a finger, it takes no more room among its neighbours than its pictures.
          marginVertical: (size - touchTarget) / 2,
        },
      ]}
    >
      {items.map(({ key, glyph }) => (
        <BadgeImage key={key} glyph={glyph} size={size} />
      ))}
    </Pressable>
  );
}

export const showExplanation = (title: string, message: string) =>
  dialogs.show({ title, message, dismissible: true, buttons: [{ text: '知道了' }] });

const styles = StyleSheet.create({
  strip: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap,
    height: touchTarget,
    marginLeft: 'auto',
  },
});
