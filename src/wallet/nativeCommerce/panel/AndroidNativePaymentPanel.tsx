import { Text, View } from 'react-native';

import { useScoped } from '../../../core/currentness/useScoped';
import { useController } from '../../../core/useController';
import { useLatest } from '../../../navigation/useLatest';
import { paletteStyles } from '../../../ui/appearance/paletteStyles';
import { socialTypography } from '../../../ui/tokens';
import { Button, Notice, SectionTitle, Spoken } from '../../../ui/widgets';
import { createPaymentSession, type NativePaymentClient } from './createPaymentSession';
import { type NativeCommerceChoice, nativeCommerceProduct } from '../nativeCommerceQuote';
import { nativePaymentAmount } from './nativePaymentChoice';

export interface AndroidNativePaymentPanelProps {
  accountId: string;
  choice: NativeCommerceChoice;
  /** Another client starts the panel afresh, so keep it the same. The other props may be written inline. */
  client: NativePaymentClient;
  /** Whether the screen allows WeChat payments now. */
  enabled: boolean;
  onOrders: (orderId?: string) => void;
  /** Reads the content again once it's paid. It may fail. */
  onRefresh: () => unknown;
}

function priceOf(choice: NativeCommerceChoice): string | null {
  try {
    nativeCommerceProduct(choice);
    return nativePaymentAmount(choice.expectedAmountMinor);
  } catch {
    return null;
  }
}

/** Where a member pays for a post, a course, a ticket or a plan with WeChat. */
export function AndroidNativePaymentPanel(props: AndroidNativePaymentPanelProps) {
  const price = priceOf(props.choice);
  if (!price) return <Notice danger>金额或内容暂时无法确认，请返回内容页刷新。</Notice>;
  return <PaymentSession {...props} price={price} />;
}

function PaymentSession(props: AndroidNativePaymentPanelProps & { price: string }) {
  const { accountId, choice, client, price } = props;
  const styles = useStyles();
  const latest = useLatest(props);
  const purchase = useScoped([accountId, JSON.stringify(choice), client, props.enabled], (isShown) => ({
    isShown,
    isRunning: false,
  }));
  // A ticket's client can't pay while it asks the server whether it may. That mustn't end the action that asked.
  const enabled = props.enabled && (purchase.isRunning || client.canPay());
  const [{ confirmation, message, busy, canContinue, orderId }, session] = useController(
    () =>
      createPaymentSession({
        choice,
        client,
        enabled,
        isShown: purchase.isShown,
        onRunning: (isRunning) => Object.assign(purchase, { isRunning }),
        onOrders: (id) => latest.current.onOrders(id),
        onRefresh: () => latest.current.onRefresh(),
      }),
    [purchase, enabled],
  );
  if (!enabled) return <Notice>微信付款暂未开放，可查看已有订单。</Notice>;

  return (
    <View>
      <SectionTitle>确认付款</SectionTitle>
      {confirmation && (
        <>
          <Text style={styles.title}>{confirmation.title}</Text>
          <Text style={styles.payee}>{`收款方：${confirmation.payeeName}`}</Text>
        </>
      )}
      <Text style={styles.amount}>{confirmation?.amountLabel ?? price}</Text>
      <Spoken>
        <Text style={styles.message}>{message}</Text>
      </Spoken>
      {confirmation ? (
        // Another button than the one before it: a double tap on that one mustn't press this one unseen.
        <Button key="pay" title="确认并前往微信" disabled={busy} onPress={() => void session.pay()} />
      ) : (
        <Button
          title={busy ? '正在核对付款信息…' : '查看付款信息'}
          disabled={busy || !canContinue}
          onPress={() => void session.prepare()}
        />
      )}
      {(confirmation || busy) && <Button title="取消本次确认" variant="light" onPress={session.cancel} />}
      <Button title="查询原订单" variant="light" disabled={busy} onPress={() => void session.recover()} />
      <Button
        title={orderId ? '查看原订单' : '查看我的订单'}
        variant="light"
        onPress={() => session.showOrders()}
      />
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  title: { ...socialTypography.body, color: palette.text },
  payee: { ...socialTypography.feedBody, color: palette.text },
  amount: { fontSize: 28, lineHeight: 36, fontWeight: '600', color: palette.text, marginVertical: 6 },
  message: { ...socialTypography.meta, color: palette.secondaryText, marginBottom: 8 },
}));
