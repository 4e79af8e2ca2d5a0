import { Text } from 'react-native';

import { fundingUnavailable, type RechargeQuote } from '../../core/finance/funding';
import { mobileUserCopy } from '../../core/messages/mobileErrorMessage';
import { serverMoney } from '../../core/money';
import type { Navigate } from '../../navigation/routes';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { pagedScreenProps } from '../../ui/pagedScreenProps';
import { socialTypography } from '../../ui/tokens';
import { Button, Card, Field, Header, Notice, Outcome, Screen, SectionTitle } from '../../ui/widgets';
import {
  type DiamondAccountSource,
  SIMULATED_OUTCOMES,
  useDiamondAccountPanel,
} from './useDiamondAccountPanel';

export interface DiamondAccountPanelProps extends DiamondAccountSource {
  navigate: Navigate;
}

const priceOf = ({ priceMinor }: RechargeQuote) => mobileUserCopy(serverMoney(priceMinor));

/** Balance and ledger to read, and a recharge that is only ever simulated. */
export function DiamondAccountPanel(props: DiamondAccountPanelProps) {
  return <DiamondAccount key={`${props.client?.scopeKey ?? 'blocked'}:${props.distribution}`} {...props} />;
}

function DiamondAccount({ navigate, ...source }: DiamondAccountPanelProps) {
  const styles = useStyles();
  const panel = useDiamondAccountPanel(source);
  const { fixture, wallet, ledger, recovery, choice, busy, message, canBuy, buy } = panel;
  const { quote } = choice;
  const top = (
    <>
      <Header
        eyebrow="DIAMOND ACCOUNT"
        title="钻石账户"
        action={<Button title="返回" variant="light" onPress={() => navigate('account')} />}
      />
      <Notice>
        {mobileUserCopy(
          fixture
            ? '隔离 fixture 预览：不充值、不扣真实钻石、不产生真实交易。'
            : fundingUnavailable(source.distribution),
        )}
      </Notice>
      <Card style={styles.card}>
        <SectionTitle>可用钻石</SectionTitle>
        <Text style={styles.balance}>{wallet?.availableDiamonds ?? mobileUserCopy('待服务端确认')}</Text>
        <Text style={styles.meta}>
          {`累计充值：${wallet?.cumulativePurchased ?? '待确认'} 钻 · 累计打赏：${wallet?.cumulativeTipped ?? '待确认'} 钻`}
        </Text>
        <Text style={styles.meta}>钻石不可提现；创作者收益与消费钻石账户分开记账。</Text>
        {wallet?.accountRestricted && <Notice danger>账户已受限，充值及打赏暂不可用。</Notice>}
      </Card>
      {message !== '' && <Outcome>{message}</Outcome>}
    </>
  );
  return (
    <Screen virtualized keptAbove={top} {...pagedScreenProps(ledger)} onRefresh={panel.pull}>
      {recovery.message !== '' && <Notice>{mobileUserCopy(recovery.message)}</Notice>}
      {recovery.result?.state === 'pending' && <Notice>原支付单待确认，尚未到账。</Notice>}
      {recovery.result?.state === 'credited' && (
        <Notice>{mobileUserCopy(SIMULATED_OUTCOMES.credited)}</Notice>
      )}
      {ledger.refreshError !== '' && <Notice danger>{ledger.refreshError}</Notice>}

      <SectionTitle>充值</SectionTitle>
      {!fixture && <Button title="充值暂不可用" disabled />}
      {fixture?.offers.map((offer) => (
        <Card key={offer.id} style={styles.card}>
          <Text style={styles.text}>{`${priceOf(offer)} · ${offer.diamonds} 钻`}</Text>
          <Button title={`模拟充值 ${priceOf(offer)}`} disabled={!canBuy(offer)} onPress={() => buy(offer)} />
        </Card>
      ))}
      {fixture?.customEnabled && source.distribution === 'android_domestic' && (
        <Card style={styles.card}>
          <Field
            placeholder="自定义整元金额（1—1000）"
            keyboardType="number-pad"
            value={choice.text}
            onChangeText={choice.type}
          />
          <Button
            title="查询模拟报价"
            variant="light"
            disabled={busy || !choice.hasAmount}
            onPress={panel.askQuote}
          />
          {quote && <Text style={styles.text}>{`${priceOf(quote)} · ${quote.diamonds} 钻（返回报价）`}</Text>}
          {quote && <Button title="确认模拟充值" disabled={!canBuy(quote)} onPress={() => buy(quote)} />}
        </Card>
      )}

      <SectionTitle>钻石流水</SectionTitle>
      <Notice>{`共 ${ledger.total} 条 · 当前显示 ${ledger.visibleItems.length} 条`}</Notice>
      {ledger.visibleItems.map(({ id, type, delta, createdAt }) => (
        <Card key={id}>
          <Text style={styles.text}>{`${type} · ${delta} 钻`}</Text>
          <Text style={styles.meta}>{createdAt}</Text>
        </Card>
      ))}
    </Screen>
  );
}

const useStyles = paletteStyles((palette) => ({
  card: { gap: 8 },
  balance: { fontSize: 32, lineHeight: 44, fontWeight: '600', color: palette.text },
  text: { ...socialTypography.feedBody, color: palette.text },
  meta: { ...socialTypography.meta, color: palette.secondaryText },
}));
