import { Notice } from '../../../ui/widgets';
import { FinancialLines } from '../../finance/FinancialLines';
import { FinancialReadStatus } from '../../finance/FinancialReadStatus';
import { useFinancialRead } from '../../finance/useFinancialRead';
import type { FinanceScope } from '../financeScope';
import { merchantChannels } from './merchantChannels';

export function PaymentChannels({ scope }: { scope: FinanceScope }) {
  const path = `/merchant-payment-capabilities/communities/${encodeURIComponent(scope.communityId)}`;
  const { data, loaded, error, refresh } = useFinancialRead(scope, 'merchant', path, (reply) =>
    merchantChannels(reply, scope.communityId),
  );
  return (
    <>
      <FinancialReadStatus title="收款渠道" {...{ loaded, error, refresh }} />
      <Notice>
        此处仅查询渠道配置，不代表收款已可用。APP、网页、二维码授权不同；商家渠道不可用时，不会自动改为平台代收。
      </Notice>
      {data?.map(({ id, title, lines }) => (
        <FinancialLines key={id} title={title} lines={lines} />
      ))}
      {data?.length === 0 && <Notice>本次查询未返回渠道，不能发起收款。</Notice>}
    </>
  );
}
