import { Text, View } from 'react-native';

import { isStorageId, isUuidText } from '../../core/ids';
import { isSafeInteger } from '../../core/json';
import { yuanText } from '../../core/money';
import { useController } from '../../core/useController';
import { useLatest } from '../../navigation/useLatest';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTypography } from '../../ui/tokens';
import { Button, Notice, Outcome, Spoken } from '../../ui/widgets';
import { AndroidNativePaymentPanel } from '../../wallet/nativeCommerce/panel/AndroidNativePaymentPanel';
import { createPaidEntry } from './createPaidEntry';
import type { PaidEntryProps } from './paidEntryProps';
import { androidActivityOriginalRecoveryEnabled } from './seat/createAndroidPaidActivityRegistrationClient';
import type { PaidRegistrationState } from './seat/paidRegistrationResult';

const STATE_TEXTS: Record<PaidRegistrationState, string> = {
  idle: '确认报名后将预留名额，再核对金额和收款方；不会立即扣款。',
  pending: '上次报名结果尚未确认，请查看我的活动；不会自动重报或付款。',
  awaiting_payment: '原报名已核对，付款前仍需确认金额和收款方。',
  waitlisted: '当前处于候补，尚不能付款，请关注报名状态。',
  confirmed: '服务端已确认报名，请以最新报名记录为准。',
  closed: '原报名已结束，请先查看原记录。',
  price_changed: '原报名金额与本次选择不一致，暂不继续付款。',
  expired: '原报名付款时间已过，请查看最新状态，不会自动重报。',
  needs_review: '原报名资料或状态需要核对，暂不继续付款。',
};

/** Reserves the seat, says where the registration stands, and hands it to the payment panel. */
export function AndroidPaidActivityEntry(props: PaidEntryProps) {
  const { accountId, token, activityId, communityId, ticketId, amountMinor } = props;
  const isComplete =
    [activityId, communityId, ticketId].every(isUuidText) &&
    token !== '' &&
    isStorageId(accountId) &&
    isSafeInteger(amountMinor, 1);
  return isComplete ? <PaidEntry {...props} /> : <Notice>报名资料暂不完整，请刷新活动后再试。</Notice>;
}

function PaidEntry(props: PaidEntryProps) {
  const { accountId, token, activityId, communityId, runtime, existingRegistration: existing } = props;
  const styles = useStyles();
  const latest = useLatest(props);
  const [{ result, message, busy, canPay }, entry] = useController(
    () => createPaidEntry(props, () => latest.current),
    [accountId, token, activityId, communityId, runtime],
  );
  const isPaymentEnabled = props.enabled === true && canPay;
  const cannotSubmit = busy || !entry.maySubmit(props.enabled);
  const amountMinor = result?.registration?.amountMinor ?? props.amountMinor;
  const original = result?.originalRequest;

  return (
    <View>
      {!isPaymentEnabled && <Notice>当前票种需付费；微信付款暂未开放，不会自动报名或扣款。</Notice>}
      {message !== '' && <Outcome danger>{message}</Outcome>}
      <Spoken>{result && <Text style={styles.state}>{STATE_TEXTS[result.state]}</Text>}</Spoken>
      <Text style={styles.amount}>报名金额：{amountMinor > 0 ? yuanText(amountMinor) : '金额待核对'}</Text>
      {result?.state === 'idle' &&
        (existing ? (
          <Button
            title="核对这笔报名"
            variant="light"
            disabled={busy}
            onPress={() => void entry.adopt(existing)}
          />
        ) : (
          <Button title="报名并核对付款" disabled={cannotSubmit} onPress={() => void entry.register()} />
        ))}
      {result?.state === 'closed' && !original && (
        <Button
          title="重新选择报名"
          variant="light"
          disabled={busy}
          onPress={() => void entry.chooseAgain()}
        />
      )}
      {original?.state === 'not_found' && androidActivityOriginalRecoveryEnabled() && (
        <>
          <Notice>原报名暂未查到；仅可明确恢复同一原请求，不会重新生成报名。</Notice>
          <Button
            title="恢复同一原报名请求"
            variant="light"
            disabled={cannotSubmit || !original.mayRetryOriginalRequest}
            onPress={() => void entry.retryOriginal()}
          />
        </>
      )}
      {result?.choice && (
        <AndroidNativePaymentPanel
          accountId={accountId}
          choice={result.choice}
          client={entry.commerce}
          enabled={isPaymentEnabled}
          onOrders={(orderId) => entry.showOrders(orderId)}
          onRefresh={entry.refreshAfterPayment}
        />
      )}
      <Button title="核对原报名" variant="light" disabled={busy} onPress={() => void entry.restore()} />
      <Button title="查看我的活动" variant="light" onPress={() => entry.showMyActivities()} />
      <Button title="查看我的订单" variant="light" onPress={() => entry.showOrders()} />
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  state: { ...socialTypography.meta, color: palette.secondaryText },
  amount: { ...socialTypography.sectionTitle, marginVertical: 8, color: palette.text },
}));
