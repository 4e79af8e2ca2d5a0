import { isValidElement, type ReactNode } from 'react';
import { Text, View } from 'react-native';

import { BrandMark } from '../../widgets/BrandMark';
import type { HeaderProps } from '../../widgets/Header';
import { useIOSRouteTitle } from '../routeContext';
import { styles } from './styles';
import { useKitLook } from './useKitLook';

function leadsBack(action: ReactNode): boolean {
  const title = isValidElement<{ title?: unknown }>(action) && action.props.title;
  return typeof title === 'string' && title.startsWith('返回');
}

/** Under a navigation bar, which has the title and the way back, only another action is left to draw. */
export function Header({ eyebrow, title = '', action }: HeaderProps) {
  const { scheme } = useKitLook();
  if (useIOSRouteTitle(title)) {
    return action && !leadsBack(action) ? (
      <View style={{ alignItems: 'flex-end', marginBottom: 12 }}>{action}</View>
    ) : null;
  }
  return (
    <View style={styles.header}>
      <BrandMark />
      <View style={styles.headerText}>
        <Text
          maxFontSizeMultiplier={1.4}
          numberOfLines={1}
          style={[styles.eyebrow, { color: scheme.secondaryText }]}
        >
          {eyebrow}
        </Text>
        <Text maxFontSizeMultiplier={1.8} numberOfLines={2} style={[styles.title, { color: scheme.text }]}>
          {title}
        </Text>
      </View>
      {action}
    </View>
  );
}
