/*
 * Turns server replies about earnings, identity checks, withdrawal terms and withdrawal
 * applications into titled lists of Chinese text lines. Each reader takes an `unknown` reply,
 * first compares it with the account or the terms that the page relies on, and throws a sentence
 * for the user where they don't agree, so a doubtful reply yields no partial card. The label
 * tables at the top drive the reading as well as the wording, since their keys are the field names
 * or state names looked up in the reply. Nothing here sends a request or keeps state.
 */
import {
  CORPORATE_WITHDRAWAL_STATES,
  PERSONAL_WITHDRAWAL_STATES,
} from '../../../core/finance/domainConstants';
import {
  amountValue,
  countValue,
  dateValue,
  moneyValue,
  nullableDate,
  record,
  stateValue,
  textValue,
} from '../../../core/finance/financialValues';
import type { JsonRecord } from '../../../core/json';
import { userFacingNotice } from '../../../core/messages/userFacing';
import type { FinancialLineItem } from '../financialLineItem';

// Each reader makes the lines of a card, and in doing so decides whether its reply may be used at all.

export type WithdrawalKind = 'personal' | 'corporate';

export const KIND_NAMES = { personal: '个人', corporate: '企业' } as const;

/**
 * The keys are read from the account reply and their order is the order of the lines on the card,
 * so renaming or moving an entry changes what is read or where it appears.
 */
const BALANCES = {
  pendingMinor: '待结算',
  reserveMinor: '准备金',
  withdrawableMinor: '可提现参考额',
  withdrawnMinor: '已提现',
  negativeMinor: '负余额',
};
const KYC_TYPES = { personal: '个人', sole_proprietor: '个体工商户', company: '企业' };
export const KYC_STATES = {
  draft: '资料准备中',
  pending_review: '待审核',
  approved: '已审核通过',
  rejected: '资料被退回',
};
/**
 * Each key must arrive as a boolean in the profile's `documents`; adding an entry here makes
 * `kycRead` refuse replies that lack it.
 */
const KYC_DOCUMENTS = {
  identityFront: '身份证正面',
  identityBack: '身份证反面',
  businessLicense: '营业执照',
  payoutProof: '收款账户证明',
};
/**
 * The sentences keep approval and payment apart: 'approved' says that the money hasn't arrived,
 * and 'paid' is the state that says it has.
 */
const HISTORY_STATES = {
  pending_review: '待审核',
  approved: '审核通过，尚未到账',
  processing: '出款结果待确认',
  paid: '平台已确认到账',
  failed: '出款未完成，请核对原申请',
  rejected: '申请被退回',
};
const TAX_STATES = {
  not_withheld: '尚未代扣',
  withheld_pending_declaration: '已代扣，待申报',
  paid_pending_tax_correction: '到账后税务待复核',
};

/** The line for what the platform's staff wrote, if they wrote anything. */
const noteLines = (note: unknown, fallback: string): string[] =>
  (note ?? '') === '' ? [] : [userFacingNotice(textValue(note), fallback)];

export function earningsRead(reply: unknown, accountId: string): FinancialLineItem {
  const account = record(reply);
  const { ownerUserId, withdrawalRestricted } = account;
  // The mere presence of either key marks a test wallet, even if its value is false or null,
  // because `in` doesn't look at the value.
  const isTestWallet = 'walletEnvironment' in account || 'testDiamonds' in account;
  // The restriction flag must be a real boolean. A missing one would be falsy and would otherwise
  // be shown as an account without restriction.
  if (ownerUserId !== accountId || typeof withdrawalRestricted !== 'boolean' || isTestWallet) {
    throw new Error('收益账户与当前账号不一致，请重新进入');
  }
  const lines = [
    ...Object.entries(BALANCES).map(([name, label]) => `${label}：${moneyValue(account[name])}`),
    withdrawalRestricted
      ? '当前账户已限制提现，请先核对限制原因'
      : '当前未标记账户级提现限制，仍须通过实名、税务及出款审核',
  ];
  return { id: accountId, title: '创作者收益账户', lines };
}

/**
 * Text that is absent or of another type is an error, while blank text is an answer: null throws,
 * and '  ' becomes '未提供'.
 */
function masked(text: unknown): string {
  if (typeof text !== 'string') throw new Error('实名资料暂时无法确认，请重新读取');
  return text.trim() || '未提供';
}

export function kycRead(reply: unknown, accountId: string): FinancialLineItem | null {
  // A null reply isn't a failure here. It is handed on as null, so the caller must handle an
  // account without a profile.
  if (reply === null) return null;
  const profile = record(reply);
  if (profile.userId !== accountId || typeof profile.changePending !== 'boolean') {
    throw new Error('实名资料与当前账号不一致，请重新进入');
  }
  const documents = record(profile.documents);
  const lines = [
    `主体：${stateValue(profile.type, KYC_TYPES)}`,
    `认证：${stateValue(profile.status, KYC_STATES)}`,
    `姓名或名称：${masked(profile.legalNameMasked)}`,
    `收款账户：${masked(profile.payoutAccountMasked)}`,
    profile.changePending ? '实名资料变更待审核，不代表已生效' : '当前无待审核的实名变更',
    `提交时间：${nullableDate(profile.submittedAt, '尚未提交')}`,
    `审核时间：${nullableDate(profile.reviewedAt, '尚未审核')}`,
    ...Object.entries(KYC_DOCUMENTS).map(([name, label]) => {
      // Without this check a missing flag would read as '未登记材料', which would state something that
      // the reply never said.
      if (typeof documents[name] !== 'boolean') throw new Error('认证材料状态暂时无法确认，请刷新核对');
      return `${label}：${documents[name] ? '已登记材料' : '未登记材料'}`;
    }),
    ...noteLines(profile.rejectionReason, '认证资料需核对，请联系支持'),
    ...noteLines(profile.changeReason, '实名变更资料需核对，请联系支持'),
  ];
  return { id: textValue(profile.id), title: '收益方实名认证', lines };
}

/**
 * Accepts just the one set of terms that the fixed sentence below describes. The maximum may equal
 * the minimum: with a minimum of 100, a maximum of 100 passes and 99 throws.
 */
function personalTerms(terms: JsonRecord, minimum: number): string[] {
  const { payoutMethod, nativeEnabled, maximumMinor } = terms;
  if (payoutMethod !== 'personal_wechat' || nativeEnabled !== false || countValue(maximumMinor) < minimum) {
    throw new Error('个人出款条件暂时无法确认，请重新读取');
  }
  return [
    `平台单笔最高额：${moneyValue(maximumMinor)}`,
    '本人微信确认收款暂不支持在本页办理；不自动跳转或再次申请',
  ];
}

/**
 * The comparisons are strict, so an absent flag is refused just like a wrong one. The returned
 * sentence promises an invoice before the payout and holds for these terms alone.
 */
function corporateTerms({ payoutMethod, personalTaxWithholding, invoiceBeforePayout }: JsonRecord): string[] {
  if (
    payoutMethod !== 'manual_corporate_bank' ||
    personalTaxWithholding !== false ||
    invoiceBeforePayout !== true
  ) {
    throw new Error('企业出款条件暂时无法确认，请重新读取');
  }
  return ['需先开具并审核企业发票，再核验对公银行回单；本页不上传或提交票据'];
}

export function withdrawalCapability(reply: unknown, kind: WithdrawalKind): FinancialLineItem {
  const terms = record(reply);
  // `enabled` may be true or false, as both have a line of their own; the currency and the review
  // rule have one accepted value each.
  if (typeof terms.enabled !== 'boolean' || terms.currency !== 'CNY' || terms.singleAdminReview !== true) {
    throw new Error('出款条件暂时无法确认，请重新读取');
  }
  // Read once as a number, because `personalTerms` compares it with the maximum before anything is
  // formatted.
  const minimum = countValue(terms.minimumMinor);
  const lines = [
    terms.enabled ? '平台已配置出款渠道；本账号资格仍需单独审核，本版不发起申请' : '平台尚未开放此出款渠道',
    `平台最低申请额：${moneyValue(minimum)}`,
    ...(kind === 'personal' ? personalTerms(terms, minimum) : corporateTerms(terms)),
  ];
  return { id: kind, title: `${KIND_NAMES[kind]}出款条件`, lines };
}

/**
 * What differs between the kinds of application: `state` makes the first line and `lines` the ones
 * after the dates. History rows carry their state in `status`, the other two in `state`.
 */
const APPLICATIONS = {
  personal: {
    state: (row: JsonRecord) => stateValue(row.state, PERSONAL_WITHDRAWAL_STATES),
    lines: (row: JsonRecord) => [
      `个人税额：${moneyValue(row.personalTaxMinor)}；其他税额：${moneyValue(row.otherTaxesMinor)}`,
      `税务：${stateValue(row.taxState, TAX_STATES)}`,
    ],
  },
  corporate: {
    state: (row: JsonRecord) => stateValue(row.state, CORPORATE_WITHDRAWAL_STATES),
    lines(row: JsonRecord) {
      const { name, accountMasked } = record(row.recipient);
      return [
        `收款主体：${textValue(name)}；对公账户：${textValue(accountMasked)}`,
        '企业税务由企业依法申报，本页不将其作为个人提现',
      ];
    },
  },
  history: {
    state: (row: JsonRecord) => stateValue(row.status, HISTORY_STATES),
    lines: (row: JsonRecord) => [
      `手续费：${moneyValue(row.feeMinor)}；代扣税额：${moneyValue(row.taxWithheldMinor)}`,
    ],
  },
};

export function withdrawalRecord(
  reply: unknown,
  kind: WithdrawalKind | 'history',
  accountId: string,
): FinancialLineItem {
  const row = record(reply);
  // A corporate row may leave out `userId`, but one that names another account is refused, and so
  // is null. Personal and history rows must name the account.
  const isOwn = row.userId === accountId || (kind === 'corporate' && row.userId === undefined);
  if (!isOwn) throw new Error('提现记录与当前账号不一致，请重新进入');
  // Zero is refused along with negative amounts, before any line is made.
  if (amountValue(row.amountMinor) <= 0) throw new Error('提现金额暂时无法确认，请重新读取');
  const lines = [
    APPLICATIONS[kind].state(row),
    `申请金额：${moneyValue(row.amountMinor)}`,
    `净出款金额：${moneyValue(row.netPayoutMinor)}`,
    `申请时间：${dateValue(row.createdAt)}`,
    `到账确认时间：${nullableDate(row.paidAt, '尚未确认到账')}`,
    ...APPLICATIONS[kind].lines(row),
    ...noteLines(row.reviewNote ?? row.reviewReason ?? row.failureReason, '原申请需进一步核对，请勿重复提交'),
  ];
  return { title: `提现申请 ${textValue(row.withdrawalNo)}`, id: textValue(row.id), lines };
}
