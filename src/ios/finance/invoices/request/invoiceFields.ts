import { fault } from '../../../../core/ensure';
import { type Checked, is } from '../../../../core/shape';
import { isEmailText } from '../../../../core/text';

export const invoiceKind = is.oneOf(['ordinary', 'special']);
export const titleType = is.oneOf(['individual', 'organization']);
const typed = is.text(0, 300);

/** Stored drafts are compared as JSON text, so the order of the fields stays. */
const invoiceFields = is.record({
  invoiceKind,
  titleType,
  purchaserName: typed,
  purchaserTaxNo: typed,
  deliveryEmail: typed,
  purchaserAddressPhone: typed,
  purchaserBankAccount: typed,
});
export type InvoiceFields = Checked<typeof invoiceFields>;

export type InvoiceRequestBody = Pick<InvoiceFields, 'invoiceKind' | 'titleType' | 'purchaserName'> &
  Partial<InvoiceFields>;

export const readInvoiceFields = (value: unknown): InvoiceFields =>
  invoiceFields.require(value, fault('发票草稿暂时无法读取，请保留原记录'));

export const emptyInvoiceFields = (): InvoiceFields => ({
  invoiceKind: 'ordinary',
  titleType: 'individual',
  purchaserName: '',
  purchaserTaxNo: '',
  deliveryEmail: '',
  purchaserAddressPhone: '',
  purchaserBankAccount: '',
});

/** What is sent of the fields: those that the chosen kind and title ask for, trimmed. */
export function invoiceFieldsPayload(input: InvoiceFields): InvoiceRequestBody {
  const fields = readInvoiceFields(input);
  const purchaserName = fields.purchaserName.trim();
  const purchaserTaxNo = fields.purchaserTaxNo.trim();
  const deliveryEmail = fields.deliveryEmail.trim();
  const purchaserAddressPhone = fields.purchaserAddressPhone.trim();
  const purchaserBankAccount = fields.purchaserBankAccount.trim();
  const isOrganization = fields.titleType === 'organization';
  const isSpecial = fields.invoiceKind === 'special';

  if (!is.text(1, 200).read(purchaserName)) throw new Error('请填写200字以内的发票抬头');
  if (isOrganization && !is.text(6, 100).read(purchaserTaxNo))
    throw new Error('请填写有效的单位纳税人识别号');
  if (deliveryEmail && (deliveryEmail.length > 200 || !isEmailText(deliveryEmail))) {
    throw new Error('请填写有效的接收邮箱');
  }
  if (isSpecial && (!isOrganization || purchaserAddressPhone.length < 4 || purchaserBankAccount.length < 4)) {
    throw new Error('专票须使用单位抬头，并完整填写税号、地址电话和开户行账号');
  }
  return {
    invoiceKind: fields.invoiceKind,
    titleType: fields.titleType,
    purchaserName,
    ...(isOrganization && { purchaserTaxNo }),
    ...(deliveryEmail !== '' && { deliveryEmail }),
    ...(isSpecial && { purchaserAddressPhone, purchaserBankAccount }),
  };
}
