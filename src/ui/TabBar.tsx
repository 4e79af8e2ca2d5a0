import { memo } from 'react';
import { Text, useWindowDimensions, View } from 'react-native';

import { useAndroidSocialColors } from './appearance/useAndroidAppearance';
import { AndroidOutlineIcon } from './icons/AndroidOutlineIcon';
import { useIsAboveKeyboard } from './KeyboardRoom';
import { Pressable } from './Pressable';
import { useInsets } from './SafeArea';
import { SolidSurface } from './SolidSurface';
import { useSocialStyles } from './socialStyles/socialStyles';
import { socialTokens } from './tokens';
import { MotionView, usePressMotion } from './widgets/usePressMotion';

export const rootTabs = [
  { screen: 'plaza', label: '广场', icon: 'plaza' },
  { screen: 'communities', label: '社群', icon: 'communities' },
  { screen: 'publish', label: '发布', icon: 'publish' },
  { screen: 'notifications', label: '动态', icon: 'updates' },
  { screen: 'account', label: '我的', icon: 'account' },
] as const;

export type Tab = (typeof rootTabs)[number];

export interface TabBarProps {
  /** The screen of the root page on show; any other name leaves no tab selected. */
  active: string;
  navigate: (screen: Tab['screen']) => void;
}

/** Lies over the bottom of the page; pages keep their last widget clear of it. */
export function TabBar({ active, navigate }: TabBarProps) {
  const styles = useSocialStyles();
  const { bottom } = useInsets();
  const { fontScale } = useWindowDimensions();
  // Above the keyboard it would lie over the field that is typed in.
  if (useIsAboveKeyboard()) return null;
  const largerText = Math.min(24, Math.max(0, fontScale - 1) * 20);
  return (
    <View
      role="tablist"
      style={[styles.tabs, { minHeight: 64 + bottom + largerText, paddingBottom: bottom }]}
    >
      <SolidSurface />
      {rootTabs.map((tab) => (
        <TabItem key={tab.screen} tab={tab} active={tab.screen === active} navigate={navigate} />
      ))}
    </View>
  );
}

interface TabItemProps {
  tab: Tab;
  active: boolean;
  navigate: TabBarProps['navigate'];
}

const TabItem = memo(function TabItem({ tab, active, navigate }: TabItemProps) {
  const styles = useSocialStyles();
  const { motionStyle, ...press } = usePressMotion();
  return (
    <Pressable
      {...press}
      role="tab"
      aria-label={tab.label}
      aria-selected={active}
      onPress={() => navigate(tab.screen)}
      style={styles.tab}
      testID={`tab-${tab.screen}`}
    >
      <MotionView style={[styles.tabSymbol, active && styles.tabSymbolActive, motionStyle]}>
        <NativeTabIcon name={tab.icon} active={active} />
      </MotionView>
      <Text maxFontSizeMultiplier={1.35} style={[styles.tabText, active && styles.tabTextActive]}>
        {tab.label}
      </Text>
    </Pressable>
  );
});

function NativeTabIcon({ name, active }: { name: Tab['icon']; active: boolean }) {
  const { accent, secondaryText } = useAndroidSocialColors();
  return (
    <AndroidOutlineIcon
      name={name}
      size={socialTokens.icon.navigation}
      color={active ? accent : secondaryText}
      testID={`native-tab-icon-${name}`}
    />
  );
}
