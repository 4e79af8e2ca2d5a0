/*
 * Draws two sections of an order's page: the refund request, and the invoice or the form to ask
 * for one. Neither section keeps state of its own: a field shows its text from `state` and hands
 * each edit to `page`, whose next state is drawn again. The submit buttons pass no input along,
 * since the page already has it. They are disabled while their request is on its way and while
 * `requestedRefund` or `canRequestInvoice` doesn't accept what is typed.
 */
import { View } from 'react-native';

import { useRecordStyles } from '../../../ui/useRecordStyles';
import { Button, ButtonRow, Card, Field, Notice, SectionTitle, TextLine } from '../../../ui/widgets';
import type { FieldProps } from '../../../ui/widgets/Field';
import { plainMoney } from '../plainValues';
import { AmountCard } from './AmountCard';
import {
  canRequestInvoice,
  type OrderForms,
  type OrdersPage,
  type OrdersState,
  requestedRefund,
} from './createOrdersPage';
import { invoiceStateLabel, type ShownOrder } from './orderRecords';

/**
 * `state` has to be the current state of this same `page`, as fields read from the one and write
 * to the other.
 */
interface SectionProps {
  order: ShownOrder;
  state: OrdersState;
  page: OrdersPage;
}

/**
 * Leaves out the two form members that are no typed text, so `state[name]` can serve as a field's
 * value and `name` as the key of an edit.
 */
type TextName = Exclude<keyof OrderForms, 'refundOpen' | 'titleType'>;

/**
 * The label is also the placeholder, so the field keeps its accessible name once text hides the
 * placeholder. `input` is spread last and would replace any prop set before it.
 */
const fieldOf = ({ state, page }: SectionProps, name: TextName, label: string, input?: FieldProps) => (
  <Field
    aria-label={label}
    placeholder={label}
    value={state[name]}
    onChangeText={(text) => page.edit({ [name]: text })}
    {...input}
  />
);

/**
 * An order for a creation code gets a notice in place of the form, so nothing can be submitted for
 * it here. The other orders share one form, and a resource package differs only in its hint. Where
 * the refundable remainder is null, `plainMoney` shows 待确认 as the maximum.
 */
export function RefundSection(props: SectionProps) {
  const { order, state, page } = props;
  return (
    <>
      <SectionTitle>申请退款</SectionTitle>
      {order.subjectType === 'creation_code' ? (
        <Notice danger>创建码购买即绑定对应社群主，无论是否激活均不可退款。</Notice>
      ) : (
        <Card>
          <TextLine kind="hint">
            {order.subjectType === 'resource_package'
              ? '资源包由用户申请后平台直接审核；全额退款成功后回收对应资源增量，部分退款保留权益至到期。'
              : '退款由用户申请，社群主可全额、部分同意或拒绝；拒绝后仍可在退款页申诉平台仲裁。课程观看进度不产生自主即时退款。'}
          </TextLine>
          {fieldOf(props, 'amount', '申请金额（元）', { inputMode: 'decimal' })}
          {fieldOf(props, 'reason', '退款原因（必填）', { multiline: true })}
          {fieldOf(props, 'evidence', '证据链接（可选，每行一个，最多20条）', {
            multiline: true,
            autoCapitalize: 'none',
          })}
          <Button
            title={state.refundSending ? '正在提交…' : '提交退款审核'}
            disabled={state.refundSending || requestedRefund(state) === null}
            onPress={() => void page.submitRefund()}
          />
          <TextLine kind="hint">{`当前最多可申请 ${plainMoney(order.refundableRemainingMinor)}`}</TextLine>
        </Card>
      )}
    </>
  );
}

/**
 * Shows either the order's invoice or the request form, never both. An invoice that was rejected
 * or cancelled still counts as found, so it keeps the form away. The file button needs a reference
 * that isn't empty.
 */
export function InvoiceSection(props: SectionProps) {
  const { order, state, page } = props;
  // The first match wins if several invoices name this order. `order.id` is filled, so an invoice
  // with an empty `orderId` matches nothing.
  const invoice = state.invoices.find(({ orderId }) => orderId === order.id);
  return (
    <>
      <SectionTitle>消费者交易发票</SectionTitle>
      <Notice>
        课程、活动和社群交易由实际经营主体开票；平台交易技术服务费是平台与经营者之间的另一笔业务，不会混开。
      </Notice>
      {invoice ? (
        <AmountCard
          kicker={invoiceStateLabel(invoice)}
          title={invoice.itemName}
          lines={[
            `${invoice.invoiceRequestNo} · 开票方：${invoice.issuerName}`,
            invoice.rejectionReason && `驳回原因：${invoice.rejectionReason}`,
          ]}
          minor={invoice.netAmountMinor}
        >
          {invoice.invoiceFileReference !== '' && (
            <Button
              title="查看电子发票"
              variant="light"
              onPress={() => void page.openInvoiceFile(invoice.invoiceFileReference)}
            />
          )}
        </AmountCard>
      ) : (
        <InvoiceRequest {...props} />
      )}
    </>
  );
}

/**
 * The title type decides what is asked: a company gets another name label and the extra tax number
 * field.
 */
function InvoiceRequest(props: SectionProps) {
  const styles = useRecordStyles();
  const { state, page } = props;
  const isCompany = state.titleType === 'organization';
  // The chosen type is the gold button. A tap sends `titleType` alone and leaves the typed texts
  // out of the edit.
  const choice = (title: string, titleType: OrderForms['titleType']) => (
    <Button
      title={title}
      variant={state.titleType === titleType ? 'gold' : 'light'}
      onPress={() => page.edit({ titleType })}
    />
  );
  return (
    <Card>
      <TextLine kind="label">选择发票抬头类型</TextLine>
      <View style={styles.buttonAbove}>
        <ButtonRow>
          {choice('个人', 'individual')}
          {choice('单位', 'organization')}
        </ButtonRow>
      </View>
      {fieldOf(props, 'purchaserName', isCompany ? '单位全称（必填）' : '个人姓名（必填）')}
      {isCompany && fieldOf(props, 'taxNo', '纳税人识别号（必填）', { autoCapitalize: 'characters' })}
      {fieldOf(props, 'email', '电子发票接收邮箱（可选）', { inputMode: 'email', autoCapitalize: 'none' })}
      <Button
        title={state.invoiceSending ? '正在提交…' : '申请发票'}
        variant="gold"
        disabled={state.invoiceSending || !canRequestInvoice(state)}
        onPress={() => void page.submitInvoice()}
      />
      <TextLine kind="hint">订单支付成功后可申请一次交易发票。</TextLine>
    </Card>
  );
}
