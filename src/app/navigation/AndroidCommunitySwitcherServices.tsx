import { StyleSheet, Text, View } from 'react-native';

import type { Navigate } from '../../navigation/routes';
import { useAndroidSocialColors } from '../../ui/appearance/useAndroidAppearance';
import { Pressable } from '../../ui/Pressable';
import { socialTokens, socialTypography } from '../../ui/tokens';

interface AndroidCommunitySwitcherServicesProps {
  navigate: Navigate;
  redemptionEnabled: boolean;
}

/** Below the user's communities: the ways to find, compare, found and join others. */
export function AndroidCommunitySwitcherServices({
  navigate,
  redemptionEnabled,
}: AndroidCommunitySwitcherServicesProps) {
  const { separator } = useAndroidSocialColors();
  return (
    <View style={[styles.services, { borderTopColor: separator }]}>
      <Tile title="发现社群" onPress={() => navigate('communities', 'discover')} />
      <Tile title="排行榜" onPress={() => navigate('communities', 'rankings')} />
      <Tile title="创建社群" onPress={() => navigate('createCommunity')} />
      <Tile title="输入兑换码" onPress={() => navigate('redemption')} disabled={!redemptionEnabled} />
    </View>
  );
}

function Tile({ title, onPress, disabled }: { title: string; onPress: () => void; disabled?: boolean }) {
  const { text, secondaryText, raised } = useAndroidSocialColors();
  return (
    <Pressable
      role="button"
      aria-label={title}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.tile,
        { backgroundColor: raised },
        pressed && styles.pressed,
        disabled && styles.disabled,
      ]}
    >
      <Text style={[socialTypography.feedBody, { color: text }]}>{title}</Text>
      {disabled && <Text style={[socialTypography.counter, { color: secondaryText }]}>暂未开放</Text>}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  services: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: 8,
    marginTop: 8,
    paddingTop: 8,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  tile: {
    flexBasis: '45%',
    flexGrow: 1,
    minHeight: socialTokens.touchTarget.android,
    justifyContent: 'center',
    paddingHorizontal: 12,
    borderRadius: socialTokens.radius.control,
  },
  pressed: { opacity: 0.7 },
  disabled: { opacity: 0.5 },
});
