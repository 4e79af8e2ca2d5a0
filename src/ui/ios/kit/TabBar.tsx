import { Animated, Text, useWindowDimensions, View } from 'react-native';

import { Pressable } from '../../Pressable';
import { useInsets } from '../../SafeArea';
import { rootTabs, type Tab, type TabBarProps } from '../../TabBar';
import { socialTokens } from '../../tokens';
import { useIOSPressFeedback } from '../motion';
import { GlyphIcon } from './GlyphIcon';
import { styles } from './styles';
import { useKitLook } from './useKitLook';

export function TabBar({ active, navigate }: TabBarProps) {
  const { scheme } = useKitLook();
  const { bottom } = useInsets();
  const { fontScale } = useWindowDimensions();
  const largerText = Math.min(24, Math.max(0, fontScale - 1) * 20);
  return (
    <View
      role="tablist"
      style={[
        styles.tabs,
        { height: 60 + largerText + bottom, paddingBottom: bottom },
        { backgroundColor: scheme.surface, borderTopColor: scheme.separator },
      ]}
      testID="root-tab-bar"
    >
      {rootTabs.map((tab) => (
        <TabItem
          key={tab.screen}
          tab={tab}
          selected={tab.screen === active}
          onPress={() => navigate(tab.screen)}
        />
      ))}
    </View>
  );
}

function TabItem({ tab, selected, onPress }: { tab: Tab; selected: boolean; onPress: () => void }) {
  const { scheme } = useKitLook();
  const { motionStyle, ...press } = useIOSPressFeedback();
  return (
    <Pressable
      {...press}
      role="tab"
      aria-label={tab.label}
      aria-selected={selected}
      onPress={onPress}
      style={styles.tab}
      testID={`tab-${tab.screen}`}
    >
      <Animated.View style={[styles.tabSymbol, selected && styles.tabSymbolActive, motionStyle]}>
        <GlyphIcon name={tab.icon} size={socialTokens.icon.navigation} active={selected} />
      </Animated.View>
      <Text
        adjustsFontSizeToFit
        minimumFontScale={0.85}
        maxFontSizeMultiplier={1.35}
        numberOfLines={1}
        style={[
          styles.tabText,
          selected && styles.tabTextActive,
          { color: selected ? scheme.accent : scheme.secondaryText },
        ]}
      >
        {tab.label}
      </Text>
    </Pressable>
  );
}
