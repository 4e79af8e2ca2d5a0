import type { FinancialSession } from '../../../core/finance/financialRequest';
import { Notice, SpacedButton } from '../../../ui/widgets';
import type { FinancialLineItem } from '../financialLineItem';
import { FinancialLines } from '../FinancialLines';
import { FinancialReadStatus } from '../FinancialReadStatus';
import { IOSFinancialList } from '../IOSFinancialList';
import { useFinancialFocus, useFinancialRead } from '../useFinancialRead';
import {
  earningsRead,
  KIND_NAMES,
  kycRead,
  withdrawalCapability,
  type WithdrawalKind,
  withdrawalRecord,
} from './earningsReads';
import { withdrawalPrefix } from './withdrawalClient';

interface ReadCardProps {
  scope: FinancialSession;
  title: string;
  path: string;
  parse: (reply: unknown) => FinancialLineItem | null;
  /** What is said when the server has no such record. */
  none?: string;
}

function ReadCard({ scope, title, path, parse, none }: ReadCardProps) {
  const { loaded, data, error, refresh } = useFinancialRead(scope, 'account', path, parse);
  return (
    <>
      <FinancialReadStatus {...{ title, loaded, error, refresh }} />
      {data ? <FinancialLines {...data} /> : loaded && error === '' && <Notice>{none}</Notice>}
    </>
  );
}

export function Account({ scope, onPrepareKyc }: { scope: FinancialSession; onPrepareKyc: () => void }) {
  const focused = useFinancialFocus();
  const { accountId } = scope;
  return (
    <>
      <ReadCard
        scope={scope}
        title="收益账户"
        path="/me/earnings"
        parse={(reply) => earningsRead(reply, accountId)}
      />
      <ReadCard
        scope={scope}
        title="实名资料"
        path="/me/kyc"
        parse={(reply) => kycRead(reply, accountId)}
        none="当前账号尚未登记收益方实名资料，不代表可以申请提现。"
      />
      <Notice>
        可提现参考额不是实际出款承诺；实名审核通过也不等于资金到账。可进入独立页面准备实名或资料变更，最终提交暂未开放。
      </Notice>
      <SpacedButton title="准备实名或收款资料" onPress={focused ? onPrepareKyc : undefined} />
    </>
  );
}

interface WithdrawalTypeProps {
  type: WithdrawalKind;
  scope: FinancialSession;
  onPrepare: () => void;
}

export function WithdrawalType({ type, scope, onPrepare }: WithdrawalTypeProps) {
  const path = withdrawalPrefix(type);
  const name = KIND_NAMES[type];
  return (
    <>
      <SpacedButton title={`准备${name}提现申请`} onPress={onPrepare} />
      <ReadCard
        scope={scope}
        title={`${name}出款条件`}
        path={`${path}/capabilities`}
        parse={(reply) => withdrawalCapability(reply, type)}
      />
      <Notice>
        以下只读取本账号在该渠道最近的原申请，本次最多显示50条，不代表全部历史。渠道配置不等于本人符合申请资格；处理中或结果未知时，请核对原申请，不要重复提交。
      </Notice>
      <Notice>未返回记录也可能是服务尚未启用，不应直接判断没有历史申请。</Notice>
      <IOSFinancialList
        {...{ scope, path }}
        all
        gate="account"
        title={`${name}原申请`}
        parse={(row) => withdrawalRecord(row, type, scope.accountId)}
      />
    </>
  );
}
