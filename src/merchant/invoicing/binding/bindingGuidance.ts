import { NEXT_STEPS } from './bindingLabels';
import type { BindingBlockingReason, InvoiceSellerBindingState } from './bindingState';

/** What is left to do at the tax office, and the short form in which the server may say the same. */
const TAX_STEPS = [
  {
    code: 'TAX_APPROVAL_PENDING',
    short: '请等待税务机关审批。',
    guidance: '税务机关审批中，请等待审批结果后刷新状态，无需重新提交平台审核或重复扫码。',
  },
  {
    code: 'ABILITY_CONFIRM_PENDING',
    short: '请完成电子税务局开票能力确认。',
    guidance: '请法定代表人或财务负责人登录电子税务局，完成开票能力授权确认后刷新状态。',
  },
  {
    code: 'BILLING_PERSON_PENDING',
    short: '请设置开票员并完成授权。',
    guidance: '请法定代表人或财务负责人设置开票员，并由开票员在电子税务局完成授权后刷新状态。',
  },
  {
    code: 'SECURITY_SETTING_PENDING',
    short: '请完成开票安全设置。',
    guidance: '请法定代表人或财务负责人登录电子税务局，设置开票安全验证有效期后刷新状态。',
  },
  {
    code: 'SECURITY_EXPIRED',
    short: '开票安全验证已过期，请更新有效期。',
    guidance: '开票安全验证已过期，请在电子税务局完成安全验证并更新有效期后刷新状态。',
  },
];

const taxGuidance = (code: string) => TAX_STEPS.find((step) => step.code === code)?.guidance;

/** The server's own text is never shown: it only chooses one of our sentences. */
export function safeBlockingReason({ code, message }: BindingBlockingReason): string {
  const said = message.trim();
  const known = TAX_STEPS.find(({ short, guidance }) => said === short || said === guidance);
  return taxGuidance(code) ?? known?.guidance ?? '尚有开票条件待核对，请联系平台确认具体处理事项。';
}

/** The next step, then whatever else blocks invoicing, each sentence once. */
export function guidanceLines({
  nextAction,
  providerStatus,
  blockingReasons,
}: InvoiceSellerBindingState): string[] {
  const atTaxOffice = nextAction === 'COMPLETE_TAX_AUTHORIZATION' ? taxGuidance(providerStatus) : undefined;
  return [...new Set([atTaxOffice ?? NEXT_STEPS[nextAction], ...blockingReasons.map(safeBlockingReason)])];
}
