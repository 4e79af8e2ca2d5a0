import { useEffect, useState } from 'react';
import { View } from 'react-native';

import { useOperation } from '../../../core/currentness/useOperation';
import { useScoped } from '../../../core/currentness/useScoped';
import { isUuidText } from '../../../core/ids';
import { is } from '../../../core/shape';
import { OpaqueRenderScope } from '../../../navigation/useOpaqueRenderKey';
import { Button, Notice, Outcome, Spoken } from '../../../ui/widgets';
import { allowsAndroidCommerceWrites } from '../../../wallet/commerceAvailability/commerceAvailability';
import { useAndroidCommerceAvailabilityState } from '../../../wallet/commerceAvailability/useAndroidCommerceAvailability';
import { AndroidNativePaymentPanel } from '../../../wallet/nativeCommerce/panel/AndroidNativePaymentPanel';
import { nativePaymentAmount } from '../../../wallet/nativeCommerce/panel/nativePaymentChoice';
import type { NativeCommerceResult } from '../../../wallet/nativeCommerce/nativeCommerceResult';
import type { PurchasePanelProps } from '../acquisitionProps';
import { courseCashState } from './courseCashState';
import type { CourseOnSale } from './createCourseCashPurchase';
import { openCourseCashPurchase } from './openCourseCashPurchase';

const courseOnSale = is.record({
  id: isUuidText,
  communityId: isUuidText,
  ownerUserId: isUuidText,
  priceMinor: is.integer(1),
});

const RECOVERIES = {
  order_recorded: '原订单已核对，使用原单金额，不会按课程现价重新下单。',
  pending: '原记录尚未确认，请稍后恢复，不要重新付款。',
  idle: '尚无已确认的原课程订单。',
};

/** Buys a course with WeChat, or recovers the order that this phone has made for it. */
export function AndroidCourseCashPurchase({ onOrders, ...props }: PurchasePanelProps) {
  if (!onOrders) return <Notice>当前页面暂不支持购买课程</Notice>;
  const course = courseOnSale.read(props.course);
  if (!course || !isUuidText(props.accountId)) return <Notice>课程购买信息尚未确认，请刷新课程。</Notice>;
  return (
    <OpaqueRenderScope identity={JSON.stringify([props.accountId, props.token, course])}>
      <CourseCashSession {...props} course={course} onOrders={onOrders} />
    </OpaqueRenderScope>
  );
}

interface SessionProps extends Omit<PurchasePanelProps, 'course'> {
  course: CourseOnSale;
  onOrders: (orderId?: string) => void;
}

function CourseCashSession({
  accountId,
  token,
  course,
  recoveryOnly = false,
  onGranted,
  onOrders,
}: SessionProps) {
  const isReady = useAndroidCommerceAvailabilityState(accountId, token) === 'ready';
  const mayWrite = allowsAndroidCommerceWrites(isReady);
  const [{ status, choice, message }, setState] = useState(
    courseCashState('checking', '正在核对课程购买资格…'),
  );
  const [original, setOriginal] = useState<NativeCommerceResult['order']>(null);
  const recovery = useOperation([isReady, mayWrite], {
    sentenceFor: () => '原订单暂未核对成功，记录已保留，请稍后重试。',
  });
  const { isCurrent } = recovery;
  const purchase = useScoped([isCurrent], () =>
    openCourseCashPurchase({
      accountId,
      token,
      course,
      isCurrent,
      commerceReady: () => isReady,
      writesAllowed: () => mayWrite,
      onChange: setState,
    }),
  );

  useEffect(() => {
    if (recoveryOnly)
      setState(courseCashState('blocked', '已有原课程订单，请先核对；现价不会替换原单金额。'));
    else purchase.reload().catch(wasOvertaken);
  }, [purchase, recoveryOnly]);
  useEffect(() => purchase.dispose, [purchase]);

  async function openPaidCourse(): Promise<void> {
    await purchase.refreshAfterPayment();
    if (isCurrent()) await onGranted();
  }

  const recover = () =>
    recovery.run(async () => {
      recovery.say('正在恢复原课程订单…');
      const { state, order } = await purchase.recoverOriginal();
      setOriginal(order);
      recovery.say(RECOVERIES[state]);
      if (order?.status === 'paid') await openPaidCourse();
    });

  function showOrders(orderId?: string): void {
    if (isCurrent()) onOrders(orderId);
  }

  const mayBuy = !recoveryOnly && mayWrite;
  return (
    <View>
      <Outcome>{message}</Outcome>
      {mayBuy && choice && (
        <AndroidNativePaymentPanel
          accountId={accountId}
          choice={choice}
          client={purchase.client}
          enabled={mayWrite}
          onOrders={showOrders}
          onRefresh={openPaidCourse}
        />
      )}
      {mayBuy && status !== 'checking' && (
        <Button
          title="重新核对购买资格"
          variant="light"
          onPress={() => void purchase.reload().catch(wasOvertaken)}
        />
      )}
      {isReady && <Button title="恢复原课程订单" variant="light" onPress={() => void recover()} />}
      <Spoken>{recovery.message !== '' && <Notice>{recovery.message}</Notice>}</Spoken>
      {original && (
        <Button
          title={`查看已核对原订单（${nativePaymentAmount(original.money.paidMinor)}）`}
          variant="light"
          onPress={() => showOrders(original.id)}
        />
      )}
      <Button title="查看我的订单" variant="light" onPress={() => showOrders()} />
    </View>
  );
}

/** A check fails only when the panel has gone or a newer check runs, so there is nothing to show. */
function wasOvertaken(): void {}
