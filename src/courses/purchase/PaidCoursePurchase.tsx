import { useState } from 'react';
import { View } from 'react-native';

import { useLease } from '../../core/currentness/useLease';
import { runtimeConfig } from '../../core/release/runtimeConfig';
import { useReading } from '../../core/useReading';
import { Button, ButtonRow, Notice } from '../../ui/widgets';
import { useAndroidCommerceAvailabilityState } from '../../wallet/commerceAvailability/useAndroidCommerceAvailability';
import type { AcquisitionProps } from './acquisitionProps';
import { AndroidCourseCashPurchase } from './cash/AndroidCourseCashPurchase';
import { androidCourseDiamondContractEnabled } from './courseDiamondFlags';
import type { CoursePurchaseInspection } from './createCoursePurchaseCoordinator';
import { AndroidCourseDiamondPurchase } from './diamond/panel/AndroidCourseDiamondPurchase';
import { inspectCoursePurchase } from './inspectCoursePurchase';

type Way = 'cash' | 'diamond';

/** Offers a priced course, but only once the phone is known to hold no earlier purchase of it. */
export function PaidCoursePurchase(props: AcquisitionProps) {
  const { accountId, token, course, onOrders } = props;
  const { active, isCurrent } = useLease([
    accountId,
    token,
    course.id,
    course.communityId,
    course.priceMinor,
  ]);
  const { value: inspection, reload } = useReading([isCurrent], {
    read: () => inspectCoursePurchase({ accountId, token, course, isCurrent }),
    failure: '课程购买记录读取失败',
    paused: !active,
  });
  const availability = useAndroidCommerceAvailabilityState(accountId, token);
  // A way is chosen on what one inspection found, and ends with it.
  const [chosen, setChosen] = useState<{ way: Way; inspection: CoursePurchaseInspection } | null>(null);
  if (!inspection) return <Notice>正在核对课程购买记录…</Notice>;
  const way = chosen?.inspection === inspection ? chosen.way : null;
  const choose = (next: Way) => () => setChosen({ way: next, inspection });

  if (inspection.state !== 'none') {
    if (way === 'cash') return <AndroidCourseCashPurchase {...props} recoveryOnly />;
    if (way === 'diamond') return <AndroidCourseDiamondPurchase {...props} recoveryOnly />;
    return (
      <View>
        <Notice>请先核对原课程订单，不要重复购买。</Notice>
        {inspection.cash && onOrders && <Button title="核对原微信订单" onPress={choose('cash')} />}
        {inspection.diamond && <Button title="核对原钻石支付" onPress={choose('diamond')} />}
        <ButtonRow>
          <Button title="重新核对购买记录" variant="light" onPress={reload} />
          {onOrders && <Button title="查看我的订单" variant="light" onPress={() => onOrders()} />}
        </ButtonRow>
      </View>
    );
  }

  if (availability === 'checking') return <Notice>正在核对课程购买方式…</Notice>;
  const isCashOpen = availability === 'ready' && onOrders !== undefined;
  const areDiamondsOpen =
    androidCourseDiamondContractEnabled && runtimeConfig.androidDistribution === 'domestic';
  if (!isCashOpen && !areDiamondsOpen) return <Notice>当前暂未开放课程购买。</Notice>;
  if (isCashOpen && (!areDiamondsOpen || way === 'cash')) return <AndroidCourseCashPurchase {...props} />;
  if (!isCashOpen || way === 'diamond') return <AndroidCourseDiamondPurchase {...props} />;
  return (
    <ButtonRow>
      <Button title="微信购买" onPress={choose('cash')} />
      <Button title="钻石购买" variant="light" onPress={choose('diamond')} />
    </ButtonRow>
  );
}
