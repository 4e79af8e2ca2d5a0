import { LinearGradient } from 'expo-linear-gradient';
import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';

import { paletteStyles } from '../ui/appearance/paletteStyles';
import { IOSKeyboardAvoidingFrame } from '../ui/ios/IOSKeyboardAvoidingFrame';
import { colors, socialTokens, socialTypography } from '../ui/tokens';
import { BrandMark, Notice, Spoken } from '../ui/widgets';

/** The page around everything that a signed-out user sees; dark in every appearance. */
export function AuthPage({ brandSize, children }: { brandSize: number; children: ReactNode }) {
  return (
    <SafeAreaView style={styles.page}>
      <LinearGradient colors={GLOW} style={styles.glow} />
      <IOSKeyboardAvoidingFrame>
        <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.content}>
          <View style={styles.brand}>
            <BrandMark size={brandSize} />
            <Text style={styles.name}>Zentrova</Text>
          </View>
          {children}
        </ScrollView>
      </IOSKeyboardAvoidingFrame>
    </SafeAreaView>
  );
}

export function AuthTitle({ children }: { children: string }) {
  return (
    <Text role="heading" style={useCardStyles().title}>
      {children}
    </Text>
  );
}

/** What came of the last step; screen readers hear every change. */
export function AuthMessage({ children }: { children: string }) {
  return <Spoken>{children ? <Notice>{children}</Notice> : null}</Spoken>;
}

const GLOW = ['rgba(214, 178, 94, 0.2)', 'rgba(214, 178, 94, 0)'] as const;
const { gutter, md, xl, xxl } = socialTokens.spacing;

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.ink },
  content: {
    width: '100%',
    maxWidth: 720,
    alignSelf: 'center',
    gap: xl,
    paddingHorizontal: gutter,
    paddingTop: xxl,
    paddingBottom: xl,
  },
  glow: { position: 'absolute', top: 0, left: 0, right: 0, height: 360, pointerEvents: 'none' },
  brand: { flexDirection: 'row', alignItems: 'center', gap: md },
  name: { ...socialTypography.pageTitle, color: colors.surface },
});

const useCardStyles = paletteStyles((palette) => ({
  title: { ...socialTypography.pageTitle, marginBottom: md, color: palette.text },
}));
