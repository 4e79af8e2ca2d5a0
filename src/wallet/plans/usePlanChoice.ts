import { useEffect, useState } from 'react';

import { type Lease, useLease } from '../../core/currentness/useLease';
import { androidProductionBusinessEnabled } from '../../core/release/flags';
import { securePaymentStorage } from '../../core/session/sessionStorage';
import { peekNativeCommerceJournal } from '../nativeCommerce/nativeOrderJournal';
import type { PlanWorkspace } from './resourceRecords';

export type PlanChoice = ReturnType<typeof usePlanChoice>;

async function plansWithOrder(
  member: { accountId: string; token: string; isCurrent: () => boolean },
  { communityId, plans }: PlanWorkspace,
): Promise<string[]> {
  const context = { ...member, storage: securePaymentStorage };
  const ids: string[] = [];
  for (const { id } of plans) {
    const product = { productType: 'community_plan', productId: id, communityId } as const;
    if (await peekNativeCommerceJournal(context, product)) ids.push(id);
  }
  return ids;
}

/** The one plan that may be bought. An earlier order on this phone chooses it, so that no second one is begun. */
export function usePlanChoice(accountId: string, token: string, workspace: PlanWorkspace | null) {
  const lease = useLease([accountId, token, workspace]);
  const [selectedId, select] = useState<string | null>(null);
  const [notice, setNotice] = useState('');
  const [checkedUnder, setCheckedUnder] = useState<Lease | null>(null);

  useEffect(() => {
    if (!androidProductionBusinessEnabled || !workspace || !lease.active) return;
    setNotice('');
    void plansWithOrder({ accountId, token, isCurrent: lease.isCurrent }, workspace)
      .catch(() => null)
      .then((ids) => {
        if (!lease.isCurrent()) return;
        if (!ids) setNotice('原年费记录暂未核对，请重新加载或查看原订单，不要重复购买。');
        else if (ids.length > 1) setNotice('存在多份原年费记录，请先查看原订单，不要重复购买。');
        else if (ids[0]) select(ids[0]);
        setCheckedUnder(lease);
      });
  }, [accountId, token, workspace, lease]);

  return {
    selectedId,
    select,
    notice,
    isChecking: androidProductionBusinessEnabled && checkedUnder !== lease,
  };
}
