import { useEffect, useState } from 'react';

import { isProductionApi } from '../../../core/release/runtimeConfig';
import { shutFlag } from '../../../core/release/shutFlag';
import {
  CourseDiamondRefundReviewPanel,
  type RefreshHandle,
} from '../../../merchant/refunds/course/CourseDiamondRefundReviewPanel';
import { OpaqueRenderScope } from '../../../navigation/useOpaqueRenderKey';
import { scopeText } from '../financeScope';
import { Refunds, type RefundsProps } from './Refunds';

const iosOwnerRefundRecoveryEnabled = shutFlag('iosOwnerRefundRecoveryEnabled');

type Props = Pick<RefundsProps, 'scope'> & Partial<RefundsProps>;

/** A community's refunds in diamonds and in cash, under one pull to refresh. */
export function IOSMerchantRefunds({
  scope,
  onClose,
  onRefreshChange,
  recoveryEnabled = isProductionApi() && iosOwnerRefundRecoveryEnabled(),
  enabled = false,
}: Props) {
  const [course, setCourse] = useState<RefreshHandle | null>(null);
  const [cash, setCash] = useState<RefreshHandle | null>(null);

  useEffect(() => {
    onRefreshChange?.({
      refresh() {
        cash?.refresh();
        course?.refresh();
      },
      refreshing: Boolean(cash?.refreshing || course?.refreshing),
    });
  }, [onRefreshChange, cash, course]);
  useEffect(() => () => onRefreshChange?.(null), [onRefreshChange]);

  return (
    <>
      <CourseDiamondRefundReviewPanel
        accountId={scope.accountId}
        token={scope.token}
        communityId={scope.communityId}
        readEnabled={recoveryEnabled}
        writeEnabled={enabled}
        onManageCommunity={onClose}
        onRefreshChange={setCourse}
      />
      <OpaqueRenderScope identity={scopeText(scope)}>
        <Refunds {...{ scope, enabled, recoveryEnabled, onClose }} onRefreshChange={setCash} />
      </OpaqueRenderScope>
    </>
  );
}
