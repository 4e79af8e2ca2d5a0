import { Text, View } from 'react-native';

import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { Pressable } from '../../ui/Pressable';
import { socialTokens, socialTypography } from '../../ui/tokens';
import type { SignInMode } from './createSignIn';

const TABS = [
  { mode: 'sms', label: '手机号登录' },
  { mode: 'password', label: 'Zentrova通行证登录' },
] as const;

export function ModeTabs(props: { mode: SignInMode; onSelect: (mode: SignInMode) => void }) {
  const styles = useStyles();
  return (
    <View role="tablist" style={styles.tabs}>
      {TABS.map(({ mode, label }) => {
        const selected = mode === props.mode;
        return (
          <Pressable
            key={mode}
            role="tab"
            aria-selected={selected}
            onPress={() => props.onSelect(mode)}
            style={[styles.tab, selected && styles.selected]}
          >
            <Text style={[styles.label, selected && styles.selectedLabel]}>{label}</Text>
          </Pressable>
        );
      })}
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  tabs: {
    flexDirection: 'row',
    marginTop: -socialTokens.spacing.sm,
    marginBottom: socialTokens.spacing.lg,
    borderBottomWidth: 1,
    borderBottomColor: palette.separator,
  },
  tab: {
    flexGrow: 1,
    flexShrink: 1,
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: socialTokens.touchTarget.android,
    marginBottom: -1,
    borderBottomWidth: 2,
    borderBottomColor: 'transparent',
  },
  selected: { borderBottomColor: palette.accent },
  label: { ...socialTypography.author, fontWeight: '400', textAlign: 'center', color: palette.secondaryText },
  selectedLabel: { fontWeight: '600', color: palette.text },
}));
