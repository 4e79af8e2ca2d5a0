/*
 * Shows two independent paged lists on one screen, and swaps the whole screen for a merchant
 * workspace on request. The two lists are loaded by hooks in the outer component, which stays
 * mounted during the swap, so closing the workspace brings back the rows already read. The
 * workspace hands its pull gesture to whichever panel has reported a refresh handle.
 */
import { useState } from 'react';

import { Button, Header, Screen, SpacedButton } from '../../ui/widgets';
import { Footnote, RecordsHeader, twoListsProps } from '../growth/records/recordRows';
import { IOSMerchantOperations } from '../merchant/operations/IOSMerchantOperations';
import type { PlanScope } from '../plans/planConnection';
import { recordSection } from './recordSection';
import { type RecordsView, useOperationalList } from './useOperationalList';

/** The bills and invoices. Both lists stay as they are while the merchant's workspace is open. */
export function FinanceRecords(view: RecordsView) {
  // Taking out `paused` and `navigate` leaves just the identity the workspace needs.
  const { paused, navigate, ...scope } = view;
  const fees = useOperationalList(view, 'fees');
  const invoices = useOperationalList(view, 'invoices');
  const [isWorkspaceOpen, setWorkspaceOpen] = useState(false);
  // This return must stay below the hooks: React needs the same hooks on each render, and the
  // lists keep their state through them.
  if (isWorkspaceOpen) return <Workspace scope={scope} onClose={() => setWorkspaceOpen(false)} />;
  return (
    <Screen virtualized {...twoListsProps(fees, invoices)}>
      <RecordsHeader eyebrow="READ-ONLY FINANCE" title="账单与票据" {...{ paused, navigate }} />
      <Footnote>
        仅展示当前社群授权账单和票据记录，不代表开票服务已就绪。本页不申请、审核、下载票据或执行资金操作。
      </Footnote>
      <SpacedButton
        title="查看订单、退款与结算"
        variant="light"
        disabled={paused}
        onPress={() => setWorkspaceOpen(true)}
      />
      {recordSection(fees, 'fees', paused)}
      {recordSection(invoices, 'invoices', paused)}
    </Screen>
  );
}

/** The page can only be pulled while a panel inside it has something to refresh. */
function Workspace({ scope, onClose }: { scope: PlanScope; onClose: () => void }) {
  // The operations panel sets this through `onRefundRefreshChange`; null means there is nothing to
  // refresh.
  const [handle, setHandle] = useState<{ refresh: () => void; refreshing: boolean } | null>(null);
  const back = <Button title="返回账单与票据" variant="light" onPress={onClose} />;
  return (
    <Screen
      virtualized
      pullable={handle !== null}
      refreshing={handle?.refreshing}
      onRefresh={() => handle?.refresh()}
      keptAbove={
        <>
          <Header eyebrow="MERCHANT OPERATIONS" title="商家工作台" action={back} />
          <IOSMerchantOperations scope={scope} onRefundRefreshChange={setHandle} />
        </>
      }
    />
  );
}
