import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useIOSDesign } from '../../ui/ios/design';
import { Button } from '../../ui/widgets';
import { useTextStyles } from '../useTextStyles';
import type { PendingStorePurchase } from './pendingPurchase';
import type { BannerTone } from './provider/providerState';
import { useStoreProvider } from './provider/useStoreProvider';
import { StorePurchases } from './useStorePurchases';

export interface StorePurchaseProviderProps {
  token: string;
  userId: string;
  /** The member wants to go where a confirmed purchase leads. */
  onCompleted: (purchase: PendingStorePurchase) => void;
  /** Has no effect while this build admits no plan through the App Store. */
  communityPlanRecoveryEnabled?: boolean;
  children: ReactNode;
}

/** The one owner of an account's purchases in the app stores. Its banner lies over the screens inside. */
export function StorePurchaseProvider({ token, userId, onCompleted, children }: StorePurchaseProviderProps) {
  const { context, message, tone, dismiss } = useStoreProvider(userId, token);
  const { pending, retryPending } = context;
  const bought = tone === 'success' ? context.lastCompleted : null;

  function close(): void {
    dismiss();
    if (bought) onCompleted(bought);
  }

  return (
    <StorePurchases.Provider value={context}>
      <View style={styles.area}>
        {children}
        {message !== '' && (
          <Banner message={message} tone={tone}>
            {pending?.ownerUserId === userId && (
              <Button title="继续处理" variant="light" onPress={() => void retryPending().catch(() => {})} />
            )}
            {!pending && <Button title={bought ? '立即使用' : '知道了'} variant="light" onPress={close} />}
          </Banner>
        )}
      </View>
    </StorePurchases.Provider>
  );
}

function Banner({ message, tone, children }: { message: string; tone: BannerTone; children: ReactNode }) {
  const { colors } = useIOSDesign().theme;
  const texts = useTextStyles();
  const borderColor = { wait: colors.accent, error: colors.danger, success: colors.success }[tone];
  return (
    <View aria-live="polite" style={[styles.banner, { borderColor, backgroundColor: colors.background }]}>
      <Text style={[texts.callout, styles.area]}>{message}</Text>
      <View style={styles.action}>{children}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  area: { flex: 1 },
  // A button brings a margin of its own above it.
  action: { marginTop: -10 },
  banner: {
    position: 'absolute',
    // It stays while a purchase is pending, so it mustn't cover the header's way back.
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
});
