/*
 * Renders the inputs of an invoice request from a draft that it doesn't hold itself: a press or a
 * keystroke goes out through onEdit as a partial change, and the new value comes back in the draft
 * prop. The kind and the title type decide which text fields appear, but a field that disappears
 * keeps its value in the draft.
 */
import { Button, ButtonRow, Field, Notice } from '../../../ui/widgets';
import type { FieldProps } from '../../../ui/widgets/Field';
import { CardGap } from '../../orders/CardLine';
import type { ConsumerInvoiceDraft } from './consumerInvoiceDraft';
import { INVOICE_KINDS, TITLE_TYPES } from './createInvoiceForm';

interface InvoiceFieldsProps {
  draft: ConsumerInvoiceDraft;
  busy: boolean;
  pending: boolean;
  onEdit: (changes: Partial<ConsumerInvoiceDraft>) => void;
}

/**
 * Leaves out the two choices, so the computed key in field's onEdit can only name a property that
 * holds text.
 */
type TextName = Exclude<keyof ConsumerInvoiceDraft, 'invoiceKind' | 'titleType'>;

export function InvoiceFields({ draft, busy, pending, onEdit }: InvoiceFieldsProps) {
  const isSpecial = draft.invoiceKind === 'special';
  const isOrganization = draft.titleType === 'organization';
  const locked = busy || pending;

  const choice = (
    title: string,
    isChosen: boolean,
    disabled: boolean,
    changes: Partial<ConsumerInvoiceDraft>,
  ) => (
    <Button
      title={title}
      variant={isChosen ? 'dark' : 'light'}
      selected={isChosen}
      disabled={disabled}
      onPress={() => onEdit(changes)}
    />
  );
  // input is spread last, so a readOnly given there replaces the one taken from busy. The two
  // fields for a special invoice use this to stay closed while a request is pending as well.
  const field = (name: TextName, label: string, input: FieldProps) => (
    <Field
      aria-label={label}
      placeholder={label}
      value={draft[name] ?? ''}
      onChangeText={(text) => onEdit({ [name]: text })}
      readOnly={busy}
      {...input}
    />
  );

  // Choosing the special kind sets the organization title in the same edit, because
  // consumerInvoiceBody refuses a special invoice for an individual. The individual button stays
  // disabled for as long as that kind is chosen.
  return (
    <>
      <ButtonRow>
        {choice(INVOICE_KINDS.ordinary, !isSpecial, locked, { invoiceKind: 'ordinary' })}
        {choice(INVOICE_KINDS.special, isSpecial, locked, {
          invoiceKind: 'special',
          titleType: 'organization',
        })}
      </ButtonRow>
      <ButtonRow>
        {choice(TITLE_TYPES.individual, !isOrganization, busy || isSpecial, { titleType: 'individual' })}
        {choice(TITLE_TYPES.organization, isOrganization, busy, { titleType: 'organization' })}
      </ButtonRow>
      <CardGap />
      {field('purchaserName', '发票抬头', { maxLength: 200 })}
      {isOrganization && field('purchaserTaxNo', '纳税人识别号', { maxLength: 100 })}
      {isSpecial && (
        <>
          {field('purchaserAddressPhone', '注册地址及电话', { maxLength: 300, readOnly: locked })}
          {field('purchaserBankAccount', '开户行及账号', { maxLength: 300, readOnly: locked })}
          <Notice>
            专票须使用单位抬头，并由原订单销售方具备相应开票能力；是否可开具及金额以服务端确认为准。
          </Notice>
        </>
      )}
      {field('deliveryEmail', '接收邮箱', { maxLength: 200, inputMode: 'email', autoCapitalize: 'none' })}
    </>
  );
}
