/*
 * Offers the WeChat purchase of one plan and hands the native payment panel a client bound to this
 * account, token, community and plan. Two leases share that scope: one follows the foreground and
 * decides whether the panel is enabled, the other lasts through a trip to another app and keeps
 * the client alive. Before money moves, the client asks again through its callbacks, which read
 * the latest state from a ref.
 */
import { useRef } from 'react';

import { useLease } from '../../core/currentness/useLease';
import { useScoped } from '../../core/currentness/useScoped';
import { androidProductionBusinessEnabled } from '../../core/release/flags';
import { isInForeground } from '../../platform/foreground';
import { Button, Notice } from '../../ui/widgets';
import { useAndroidCommerceAvailability } from '../commerceAvailability/useAndroidCommerceAvailability';
import { AndroidNativePaymentPanel } from '../nativeCommerce/panel/AndroidNativePaymentPanel';
import { openNativeCommerceClient } from '../nativeCommerce/openNativeCommerceClient';
import { isOnSale } from './annualPlanAction';
import type { CommunityPlan } from './resourceRecords';

export interface AndroidCommunityPlanPurchaseProps {
  accountId: string;
  token: string;
  communityId: string;
  plan: CommunityPlan;
  onRefresh: () => Promise<void>;
  onOrders: (orderId?: string) => void;
}

/** Buys one year of a plan with WeChat. */
export function AndroidCommunityPlanPurchase(props: AndroidCommunityPlanPurchaseProps) {
  const { accountId, token, communityId, plan, onRefresh, onOrders } = props;
  const scope = [accountId, token, communityId, plan.id];
  const isAvailable = useAndroidCommerceAvailability(accountId, token);
  const { active: isInFront } = useLease(scope);
  // All three must hold: the build's flag, the availability for this account, and a lease that is
  // active now.
  const enabled = androidProductionBusinessEnabled && isAvailable && isInFront;
  // The panel asks the client while it's drawn, so an effect would be too late.
  const isEnabled = useRef(enabled);
  isEnabled.current = enabled;

  // The client outlasts the trip to WeChat: a new one would lose the payment under way.
  const stay = useLease(scope, { followsForeground: false });
  const client = useScoped([stay], () => {
    const isCurrent = () => stay.isCurrent() && isInForeground();
    // Asked at the moment of ordering or paying, so a client made in an earlier render still obeys
    // the newest `enabled`.
    const mayMoveMoney = () => isCurrent() && isEnabled.current;
    return openNativeCommerceClient({
      accountId,
      token,
      distribution: 'domestic',
      isCurrent,
      // Leaves out the fetched availability, which stops new orders and payments but not this
      // check.
      isContractAvailable: () => isCurrent() && androidProductionBusinessEnabled,
      canCreateOrders: mayMoveMoney,
      canPay: mayMoveMoney,
    });
  });

  // Comes after the hooks, since React needs them to run in the same order in each render.
  if (!isOnSale(plan)) return <Notice>当前版本价格或销售状态已变化，请刷新后核对原订单。</Notice>;
  return (
    <>
      <Notice>年费仅购买本次一年有效期，不自动续费。付款前再次核对服务端价格和官方收款方。</Notice>
      <AndroidNativePaymentPanel
        accountId={accountId}
        choice={{
          productType: 'community_plan',
          productId: plan.id,
          communityId,
          expectedAmountMinor: plan.priceMinor,
        }}
        client={client}
        enabled={enabled}
        onOrders={onOrders}
        onRefresh={onRefresh}
      />
      <Button title="查看原订单" variant="light" onPress={() => onOrders()} />
    </>
  );
}
