import { StyleSheet, Text, View } from 'react-native';

import { Pressable } from '../../../ui/Pressable';
import { colors } from '../../../ui/tokens';
import type { BannerTone } from '../../store/provider/providerState';

const TONES = {
  wait: { borderColor: '#D6B95D', backgroundColor: '#FFF9E7' },
  error: { borderColor: '#DDB0A9', backgroundColor: '#FFF3F1' },
  success: { borderColor: '#9ECDB3', backgroundColor: '#F0FBF5' },
};

interface PaymentBannerProps {
  message: string;
  tone: BannerTone;
  label: string;
  onPress: () => void;
}

/** It floats over the screens, and has the same colours in every appearance. */
export function PaymentBanner({ message, tone, label, onPress }: PaymentBannerProps) {
  return (
    <View aria-live="polite" style={[styles.banner, TONES[tone]]}>
      <Text style={styles.message}>{message}</Text>
      <Pressable role="button" onPress={onPress} style={styles.button}>
        <Text style={styles.label}>{label}</Text>
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  banner: {
    position: 'absolute',
    // Below the header: while a payment is pending the banner stays, and mustn't cover the way back.
    top: 72,
    left: 12,
    right: 12,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 12,
    borderWidth: 1,
    borderRadius: 14,
  },
  message: { flex: 1, fontSize: 15, lineHeight: 21, color: colors.ink },
  button: {
    minHeight: 48,
    justifyContent: 'center',
    paddingHorizontal: 14,
    borderRadius: 10,
    backgroundColor: colors.ink,
  },
  label: { fontSize: 14, fontWeight: '600', color: colors.gold },
});
