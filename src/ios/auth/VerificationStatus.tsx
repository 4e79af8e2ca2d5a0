import { useSyncExternalStore } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { colourScheme } from '../../platform/colourScheme';
import { Pressable } from '../../ui/Pressable';
import { socialTypography, verificationUI } from '../../ui/tokens';
import { BrandMark } from '../../ui/widgets';

type State = keyof typeof verificationUI.status;
type Colors = Record<keyof typeof verificationUI.dark, string>;

export interface VerificationStatusProps {
  state: State;
  /** In place of the state's own text. */
  message?: string;
  detail?: string;
  disabled?: boolean;
  onPress?: () => void;
  /** Left out, the card follows the colour scheme. */
  dark?: boolean;
}

/** The card that says how far a verification is. */
export function VerificationStatus(props: VerificationStatusProps) {
  const { state, message = verificationUI.status[state], detail, disabled, onPress } = props;
  const scheme = useSyncExternalStore(colourScheme.onChange, colourScheme.current);
  const colors = (props.dark ?? scheme === 'dark') ? verificationUI.dark : verificationUI.light;
  const messageColor = state === 'error' || state === 'success' ? colors[state] : colors.muted;
  const borderColor = (pressed: boolean) => {
    if (state === 'error') return colors.errorBorder;
    return pressed ? colors.gold : colors.border;
  };
  return (
    <View style={styles.status}>
      <Pressable
        role={onPress ? 'button' : 'note'}
        aria-label={`${verificationUI.name}，${message}`}
        aria-busy={state === 'loading'}
        disabled={!onPress || disabled || state === 'loading' || state === 'success'}
        onPress={onPress}
        style={({ pressed }) => [
          styles.card,
          { backgroundColor: colors.background, borderColor: borderColor(pressed) },
        ]}
      >
        <BrandMark size={verificationUI.logoSize} />
        <View style={styles.texts}>
          <Text style={[socialTypography.author, { color: colors.title }]}>{verificationUI.name}</Text>
          <Text style={[socialTypography.meta, { color: messageColor }]}>{message}</Text>
        </View>
        <View aria-hidden>
          <StateIcon state={state} colors={colors} />
        </View>
      </Pressable>
      {detail ? (
        <Text
          role="alert"
          style={[styles.detail, { color: colors.error, backgroundColor: colors.background }]}
        >
          {detail}
        </Text>
      ) : null}
    </View>
  );
}

function StateIcon({ state, colors }: { state: State; colors: Colors }) {
  if (state === 'loading') return <ActivityIndicator color={colors.gold} />;
  if (state === 'idle')
    return <View style={[styles.shield, { borderWidth: 1.5, borderColor: colors.muted }]} />;
  return state === 'success' ? (
    <View style={[styles.shield, { backgroundColor: colors.gold }]}>
      <Text allowFontScaling={false} style={[styles.sign, { color: colors.background }]}>
        ✓
      </Text>
    </View>
  ) : (
    <View style={styles.disc}>
      <Text allowFontScaling={false} style={styles.sign}>
        ×
      </Text>
    </View>
  );
}

const { iconSize, minHeight, radius } = verificationUI;
const icon = { alignItems: 'center', justifyContent: 'center', height: iconSize } as const;

const styles = StyleSheet.create({
  status: { gap: 4, marginBottom: 8 },
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight,
    gap: 12,
    padding: 12,
    borderWidth: 1,
    borderRadius: radius,
  },
  texts: { flex: 1 },
  // It brings its own background, since the page behind a dark card may be light.
  detail: {
    ...socialTypography.counter,
    overflow: 'hidden',
    paddingHorizontal: 12,
    paddingVertical: 4,
    borderRadius: 8,
  },
  shield: { ...icon, width: 20, borderRadius: 4, borderBottomLeftRadius: 12, borderBottomRightRadius: 12 },
  disc: { ...icon, width: iconSize, borderRadius: iconSize / 2, backgroundColor: verificationUI.light.error },
  sign: { fontSize: 14, lineHeight: 18, fontWeight: '700', color: '#FFFFFF' },
});
