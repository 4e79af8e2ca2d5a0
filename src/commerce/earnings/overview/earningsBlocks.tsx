import { withdrawalGuidance } from '../../../core/finance/funding';
import { labelFor } from '../../../core/labels';
import { mobileUserCopy } from '../../../core/messages/mobileErrorMessage';
import { type Reading, useReading } from '../../../core/useReading';
import { Card, Notice, SectionTitle } from '../../../ui/widgets';
import type { EarningsReadClient } from '../createAndroidEarningsReadClient';
import { Headline, Line } from '../cardParts';
import type {
  AndroidEarningsSummary,
  AndroidWithdrawalCapabilities,
  PayeeVerification,
  WithdrawalKind,
} from '../records/earningsRecords';
import { ReadBlock } from './ReadBlock';
import { money } from './withdrawalCards';

export interface BlockProps {
  client: EarningsReadClient;
  /** Another one reads again. */
  revision: number;
}

function restrictionLine(isRestricted: boolean | null): string {
  if (isRestricted === null) return '提现限制状态待确认';
  return isRestricted
    ? '当前账户提现受限，请联系平台客服'
    : '账户未标记提现限制；是否可申请仍以本端可用能力为准';
}

export function EarningsSummary({ reading }: { reading: Reading<AndroidEarningsSummary> }) {
  return (
    <>
      <SectionTitle>收益账户</SectionTitle>
      <Notice>这里仅显示平台收益账户。商户货款和商户微信账户余额需单独查询，不与此处余额合并。</Notice>
      <ReadBlock reading={reading} waiting="正在加载收益账户…" retry="重新加载收益">
        {(summary) => (
          <Card>
            <Line>{`待结算：${money(summary.pendingMinor)}`}</Line>
            <Line>{`风险准备金：${money(summary.reserveMinor)}`}</Line>
            <Headline>{`可提现余额：${money(summary.withdrawableMinor)}`}</Headline>
            <Line>{`已提现：${money(summary.withdrawnMinor)}`}</Line>
            <Line>{`待补足金额：${money(summary.negativeMinor)}`}</Line>
            <Line faint>{restrictionLine(summary.withdrawalRestricted)}</Line>
          </Card>
        )}
      </ReadBlock>
    </>
  );
}

const PAYEE_STATUS = {
  draft: '尚未提交',
  pending_review: '审核中',
  approved: '认证已通过',
  rejected: '认证未通过，请联系平台客服',
};
const PAYEE_TYPES = { personal: '个人', company: '企业', sole_proprietor: '个体工商户' };

export function PayeeBlock({ payee }: { payee: Reading<PayeeVerification | null> }) {
  return (
    <>
      <SectionTitle>收益方认证</SectionTitle>
      <ReadBlock
        reading={payee}
        waiting="正在加载认证信息…"
        retry="重新加载认证"
        none={<Notice>尚未提交收益方认证</Notice>}
      >
        {({ status, type, legalNameMasked, payoutAccountMasked, changePending }) => (
          <Card>
            <Headline>{labelFor(PAYEE_STATUS, status, '认证状态待确认')}</Headline>
            <Line>{`主体类型：${labelFor(PAYEE_TYPES, type, '待确认')}`}</Line>
            <Line>{`姓名或名称：${legalNameMasked || '暂未提供'}`}</Line>
            <Line>{`收款账户：${payoutAccountMasked || '暂未提供'}`}</Line>
            <Line faint>{mobileUserCopy(withdrawalGuidance(type))}</Line>
            {changePending && <Notice>认证资料变更正在审核，请等待审核结果。</Notice>}
          </Card>
        )}
      </ReadBlock>
    </>
  );
}

const SERVICES = {
  personal: {
    rules: '个人收益按累计预扣规则处理，税额和净额仅展示已返回的结果。本App暂不发起微信确认收款。',
    open: '个人提现服务已开放；申请需确认个人认证和余额，暂不支持在 App 内确认微信收款。',
  },
  company: {
    rules:
      '企业收益先开票再审核，财务对公转账后核验银行回单；不代扣个人所得税，不转入负责人个人微信零钱。个体工商户不自动使用此流程。',
    open: '企业提现服务已开放；本人企业认证已通过且无资料变更时可申请。',
  },
};

function serviceLine({ source, enabled, minimumMinor, maximumMinor }: AndroidWithdrawalCapabilities): string {
  const standing = enabled ? SERVICES[source].open : '该类提现申请暂未开放，仍可查看已有记录。';
  const limit = maximumMinor === null ? '' : ` 单次上限：${money(maximumMinor)}。`;
  return `${standing} 最低税前申请额：${money(minimumMinor)}。${limit}`;
}

export function WithdrawalAvailability({ client, revision, kind }: BlockProps & { kind: WithdrawalKind }) {
  const reading = useReading([client, revision, kind], {
    read: (signal) => client.capabilities(kind, signal),
    failure: '信息读取失败',
  });
  return (
    <>
      <Notice>{SERVICES[kind].rules}</Notice>
      <ReadBlock reading={reading} waiting="正在读取提现服务状态…" retry="重新读取提现服务">
        {(capability) => <Notice>{serviceLine(capability)}</Notice>}
      </ReadBlock>
    </>
  );
}
