/*
 * Defines what a draft may hold while it is being typed and stored, and the stricter rules it must
 * meet to become a request body. The stored shape lets texts be empty or incomplete, while
 * consumerInvoiceBody trims them, throws a sentence for the member when a rule is broken, and
 * drops what the chosen kind or title doesn't use.
 */
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { type Checked, is } from '../../../core/shape';
import { isEmailText } from '../../../core/text';

export const invoiceKind = is.optional(is.oneOf(['ordinary', 'special']));
export const titleType = is.oneOf(['individual', 'organization']);

/**
 * Matches U+0000 to U+001F and U+007F, so line breaks and tabs are caught, while Chinese text
 * passes.
 */
const CONTROL_CHARACTER = /[^ -~\u0080-\uffff]/;
const MAX_DETAIL_LENGTH = 300;

/** A draft without a kind is one for an ordinary invoice. */
export const consumerInvoiceDraft = is
  .record({
    invoiceKind,
    titleType,
    purchaserName: is.text(0, 200),
    purchaserTaxNo: is.text(0, 200),
    deliveryEmail: is.text(0, 200),
    purchaserAddressPhone: is.optional(is.string),
    purchaserBankAccount: is.optional(is.string),
  })
  .where(
    ({ invoiceKind: kind, purchaserAddressPhone = '', purchaserBankAccount = '' }) =>
      kind !== 'special' ||
      Math.max(purchaserAddressPhone.length, purchaserBankAccount.length) <= MAX_DETAIL_LENGTH,
  );
export type ConsumerInvoiceDraft = Checked<typeof consumerInvoiceDraft>;

/**
 * Optional keys are left out rather than sent empty. A missing invoiceKind means ordinary, which
 * is why 'special' is its only value.
 */
export interface ConsumerInvoiceRequest extends Pick<ConsumerInvoiceDraft, 'titleType' | 'purchaserName'> {
  purchaserTaxNo?: string;
  deliveryEmail?: string;
  invoiceKind?: 'special';
  purchaserAddressPhone?: string;
  purchaserBankAccount?: string;
}

export const emptyConsumerInvoiceDraft = (): ConsumerInvoiceDraft => ({
  invoiceKind: 'ordinary',
  titleType: 'individual',
  purchaserName: '',
  purchaserTaxNo: '',
  deliveryEmail: '',
  purchaserAddressPhone: '',
  purchaserBankAccount: '',
});

/**
 * Both bounds are inclusive and count UTF-16 units, so a character outside the basic plane counts
 * as two.
 */
const isLine = (text: string, min: number, max: number) =>
  text.length >= min && text.length <= max && !CONTROL_CHARACTER.test(text);

export function consumerInvoiceBody(draft: ConsumerInvoiceDraft): ConsumerInvoiceRequest {
  if (draft.invoiceKind !== 'special') return titleOf(draft);
  const { purchaserAddressPhone: address = '', purchaserBankAccount: bank = '' } = draft;
  // The two details are measured as typed, before trimming, so 300 characters and one trailing
  // space are refused. This runs ahead of titleOf, so a line break in the address is reported
  // before any mistake in the name.
  if (![address, bank].every((text) => isLine(text, 0, MAX_DETAIL_LENGTH))) {
    throw new NonpaymentInputError('请核对发票类型、注册地址电话和开户行账号');
  }
  const title = titleOf(draft);
  // The minimum of four counts trimmed text: ' 622 ' leaves three characters and fails. titleOf
  // has already required a tax number of six or more for an organization.
  if (title.titleType !== 'organization' || [address, bank].some((text) => text.trim().length < 4)) {
    throw new NonpaymentInputError('专票须使用单位抬头，并完整填写税号、地址电话和开户行账号');
  }
  return {
    ...title,
    invoiceKind: 'special',
    purchaserAddressPhone: address.trim(),
    purchaserBankAccount: bank.trim(),
  };
}

/**
 * An individual's tax number may be blank or short but not hold control characters, although it is
 * left out of the result. The email is optional, and checked only when something remains after
 * trimming.
 */
function titleOf(draft: ConsumerInvoiceDraft): ConsumerInvoiceRequest {
  const purchaserName = draft.purchaserName.trim();
  const purchaserTaxNo = draft.purchaserTaxNo.trim();
  const deliveryEmail = draft.deliveryEmail.trim();
  const isOrganization = draft.titleType === 'organization';
  const isValid =
    isLine(purchaserName, 1, 200) &&
    (isOrganization ? isLine(purchaserTaxNo, 6, 100) : !CONTROL_CHARACTER.test(purchaserTaxNo)) &&
    (deliveryEmail === '' || (isLine(deliveryEmail, 1, 200) && isEmailText(deliveryEmail)));
  if (!isValid) throw new NonpaymentInputError('请填写有效的发票抬头、单位税号及接收邮箱');
  return {
    titleType: draft.titleType,
    purchaserName,
    ...(isOrganization && { purchaserTaxNo }),
    ...(deliveryEmail !== '' && { deliveryEmail }),
  };
}
