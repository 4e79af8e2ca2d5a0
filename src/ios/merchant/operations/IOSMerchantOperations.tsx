import { useState } from 'react';

import { useOpaqueRenderKey } from '../../../navigation/useOpaqueRenderKey';
import { Notice, SectionTitle, SpacedButton } from '../../../ui/widgets';
import { IOSFinancialList } from '../../finance/IOSFinancialList';
import { type FinanceScope, scopeText } from '../financeScope';
import { IOSMerchantInvoices } from '../invoices/IOSMerchantInvoices';
import { nothingUnkept } from '../invoices/unkeptInvoicing';
import { IOSMerchantRefunds } from '../refunds/IOSMerchantRefunds';
import { IOSManagementTabs } from './IOSManagementTabs';
import { IOSMerchantSummary } from './IOSMerchantSummary';
import { merchantRefund } from './merchantRefund';
import { PaymentChannels } from './PaymentChannels';

const TABS = [
  { value: 'summary', title: '订单与结算' },
  { value: 'refunds', title: '退款待办' },
  { value: 'channels', title: '渠道与限制' },
  { value: 'invoices', title: '票据与开票策略' },
] as const;

interface OperationsProps {
  scope: FinanceScope;
  /** Lets the host's pull refresh the refund review while that is open. */
  onRefundRefreshChange?: (control: { refresh: () => void; refreshing: boolean } | null) => void;
}

/** A panel, for the host to put into its `Screen`. */
export function IOSMerchantOperations(props: OperationsProps) {
  return <Workspace key={useOpaqueRenderKey(scopeText(props.scope))} {...props} />;
}

function Workspace({ scope, onRefundRefreshChange }: OperationsProps) {
  const [tab, setTab] = useState<(typeof TABS)[number]['value']>('summary');
  const [isReviewing, setReviewing] = useState(false);
  const [unkept] = useState(nothingUnkept);
  return (
    <>
      <SectionTitle>经营记录</SectionTitle>
      <Notice>
        核对本社群经营记录。退款审核需单独确认，实际退款、分账和结算由平台处理。商家经营款、创作者收益和钻石余额分别核算，不能相互代替。
      </Notice>
      {isReviewing ? (
        <IOSMerchantRefunds
          scope={scope}
          onRefreshChange={onRefundRefreshChange}
          onClose={() => setReviewing(false)}
        />
      ) : (
        <>
          <IOSManagementTabs items={TABS} selected={tab} onSelect={setTab} />
          {tab === 'summary' && <IOSMerchantSummary scope={scope} />}
          {tab === 'refunds' && <RefundQueue scope={scope} onReview={() => setReviewing(true)} />}
          {tab === 'channels' && <PaymentChannels scope={scope} />}
          {tab === 'invoices' && <IOSMerchantInvoices scope={scope} unkept={unkept} />}
        </>
      )}
    </>
  );
}

function RefundQueue({ scope, onReview }: { scope: FinanceScope; onReview: () => void }) {
  return (
    <>
      <SpacedButton title="准备退款审核" onPress={onReview} />
      <Notice>仅显示当前待社群审核的申请，不是全部退款历史；批准申请也不等于原渠道退款已完成。</Notice>
      <IOSFinancialList
        scope={scope}
        gate="finance"
        title="待审核退款"
        path={`/refunds/owner-queue/page?communityId=${encodeURIComponent(scope.communityId)}`}
        parse={merchantRefund}
      />
    </>
  );
}
