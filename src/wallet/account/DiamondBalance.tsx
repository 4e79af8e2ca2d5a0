import { Text, View } from 'react-native';

import type { Reading } from '../../core/useReading';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTypography } from '../../ui/tokens';
import { Button, Card, Notice } from '../../ui/widgets';
import type { DiamondWallet } from './diamondWallet';

interface DiamondBalanceProps {
  balance: Reading<DiamondWallet>;
  /** The diamonds are made up, for tests of the app. */
  isFixture: boolean;
}

export function DiamondBalance({ balance, isFixture }: DiamondBalanceProps) {
  const { value: wallet, loading, error, reload } = balance;
  const styles = useStyles();
  const unread = '尚未读取';
  return (
    <Card style={styles.card}>
      <View style={styles.top}>
        <Text role="heading" maxFontSizeMultiplier={1.8} style={styles.title}>
          可用钻石
        </Text>
        {loading && <Text style={styles.totals}>正在加载余额…</Text>}
      </View>
      {isFixture && <Notice>隔离测试余额：仅用于本机验收，不代表真实资产。</Notice>}
      <Text maxFontSizeMultiplier={1.4} style={wallet ? styles.balance : styles.unread}>
        {wallet ? wallet.availableDiamonds : unread}
      </Text>
      <Text maxFontSizeMultiplier={2} style={styles.totals}>
        {`累计充值：${wallet?.cumulativePurchased ?? unread} 钻 · 累计打赏：${wallet?.cumulativeTipped ?? unread} 钻`}
      </Text>
      {error !== '' && (
        <View>
          <Notice danger>{error}</Notice>
          <Button title="重新加载余额" variant="light" onPress={reload} />
        </View>
      )}
      {wallet?.accountRestricted && <Notice danger>账户受限，充值及消费不可用。</Notice>}
    </Card>
  );
}

const useStyles = paletteStyles((palette) => {
  const balance = { fontSize: 40, lineHeight: 52, fontWeight: '600' } as const;
  return {
    card: { padding: 20, borderColor: palette.accentSurface, backgroundColor: palette.accentSurface },
    top: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between' },
    title: { ...socialTypography.label, color: palette.accent },
    balance: { ...balance, color: palette.text, fontVariant: ['tabular-nums'] },
    unread: { ...balance, fontSize: 28, color: palette.secondaryText },
    totals: { ...socialTypography.meta, color: palette.secondaryText },
  };
});
