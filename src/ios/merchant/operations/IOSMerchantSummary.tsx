import { Notice, SectionTitle } from '../../../ui/widgets';
import type { FinancialLineItem } from '../../finance/financialLineItem';
import { FinancialLines } from '../../finance/FinancialLines';
import { FinancialReadStatus } from '../../finance/FinancialReadStatus';
import { useFinancialRead } from '../../finance/useFinancialRead';
import { booksPath, type FinanceScope } from '../financeScope';
import { useTenAtATime } from '../useTenAtATime';
import { merchantDashboard } from './merchantDashboard';

const card = ({ id, title, lines }: FinancialLineItem) => (
  <FinancialLines key={id} title={title} lines={lines} />
);

export function IOSMerchantSummary({ scope }: { scope: FinanceScope }) {
  const { data, loaded, error, refresh } = useFinancialRead(
    scope,
    'finance',
    `${booksPath(scope)}/finance`,
    (reply) => merchantDashboard(reply, scope.communityId),
  );
  const firstOrders = useTenAtATime('显示更多订单');
  const firstSettlements = useTenAtATime('显示更多结算记录');
  return (
    <>
      <FinancialReadStatus title="经营概览" {...{ loaded, error, refresh }} />
      {data && (
        <>
          <FinancialLines title={data.title} lines={data.notices} />
          <FinancialLines
            title="平台账目"
            lines={[...data.metrics, ...data.tasks, `数据生成时间：${data.generatedAt}`]}
          />
          <Notice>
            待结算金额不代表可提现金额；结算参考时间不是结算许可。最终资格和处理结果以平台及支付机构核验为准。
          </Notice>
          <SectionTitle>订单与分账记录</SectionTitle>
          <Notice>{`订单总数 ${data.orderCount}，本次返回 ${data.orders.length} 条，最多返回100条；未返回的记录不视为不存在。`}</Notice>
          {data.orders.length === 0 && (
            <Notice>
              {data.orderCount === 0
                ? '本次查询暂无订单记录。'
                : '本次尚无订单明细，请重新读取，不能据此判断没有订单。'}
            </Notice>
          )}
          {firstOrders(data.orders, card)}
          <SectionTitle>结算记录</SectionTitle>
          <Notice>平台本次最多返回50条结算记录，不代表全部历史。</Notice>
          {data.settlements.length === 0 && <Notice>本次未返回结算记录，不代表已结清。</Notice>}
          {firstSettlements(data.settlements, card)}
        </>
      )}
    </>
  );
}
