import type { ReactNode } from 'react';
import { ScrollView, StatusBar, StyleSheet, Text, View } from 'react-native';

import { StartupBrandAnimation } from '../../ui/widgets/StartupBrandAnimation';
import { BrandMark } from '../../ui/widgets/BrandMark';
import { Button } from '../../ui/widgets/Button';
import { Spoken } from '../../ui/widgets/Spoken';
import { colors, socialTypography, spacing } from '../../ui/tokens';

/** The first frame: drawn before anything has been read or asked. */
export function StartupScreen({ restoring = false }: { restoring?: boolean }) {
  return (
    <StartupSurface>
      <StartupBrandAnimation />
      <Text maxFontSizeMultiplier={1.6} style={styles.status}>
        {restoring ? '正在恢复登录状态' : ' '}
      </Text>
    </StartupSurface>
  );
}

export interface StartupFailureProps {
  message: string;
  onRetry: () => void;
  onSignOut: () => void;
}

export function StartupFailure({ message, onRetry, onSignOut }: StartupFailureProps) {
  return (
    <StartupSurface>
      <BrandMark size={56} />
      <Spoken role="alert">
        <Text maxFontSizeMultiplier={2} style={styles.message}>
          {message}
        </Text>
      </Spoken>
      <View style={styles.actions}>
        <Button title="重新尝试登录" variant="gold" onPress={onRetry} />
        <Button title="退出并重新登录" variant="light" onPress={onSignOut} />
      </View>
    </StartupSurface>
  );
}

function StartupSurface({ children }: { children: ReactNode }) {
  return (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      style={styles.surface}
      contentContainerStyle={styles.column}
    >
      <StatusBar barStyle="light-content" backgroundColor={colors.ink} />
      {children}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  surface: { flex: 1, backgroundColor: colors.ink },
  column: {
    flexGrow: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: spacing.xl,
    gap: spacing.xl,
  },
  status: { ...socialTypography.meta, color: colors.goldSoft },
  message: { ...socialTypography.body, maxWidth: 320, textAlign: 'center', color: colors.paper },
  actions: { width: '100%', maxWidth: 320, gap: spacing.md },
});
