/*
 * Fills the invoice store it is given with two sorts of invoice: those for orders that members
 * placed, and the monthly fees that `lin` is billed for. Order invoices copy their facts from
 * `world.pastOrders`, which must be filled before this runs. Each invoice is added first, then
 * issued where its story calls for it, and only then adjusted for a refund.
 */
import { LEGAL_OPERATOR_NAME } from '../../src/auth/legal/legalBundleFacts';
import { idOf } from '../ids';
import type { World } from '../world';
import type { Account } from './accounts';
import type { Invoice } from './invoiceRecords';
import { DAY_MS, timeText } from './time';

/** What became of the monthly invoices for the reading club's service fees, the newest first. */
const FEES: [amountMinor: number, state?: Partial<Invoice>][] = [
  [8640, { status: 'requested', lifecycleStatus: 'REQUESTED' }],
  [7215, { status: 'reviewing', lifecycleStatus: 'RESULT_UNKNOWN' }],
  [9380],
  [5120, { status: 'rejected', lifecycleStatus: 'REJECTED' }],
  [6675],
  [4890, { status: 'reviewing', lifecycleStatus: 'FAILED_RETRYABLE' }],
  [3960],
  [2745, { status: 'cancelled', lifecycleStatus: 'REJECTED' }],
  [1830],
];

/** `lin` has two pages of invoices, `chen` one invoice and `zhou` none. */
export function earlierInvoices(world: World, invoices: World['invoices']): void {
  const { lin, chen } = world.accounts;
  const { reading } = world.communities;

  // Takes the first past order with this buyer and title, and throws if there is none. The invoice
  // id comes from the order id, so a second call for the same order would repeat the id.
  function issuedFor(buyer: Account, title: string, changes?: Partial<Invoice>): Invoice {
    const order = world.pastOrders.find(
      (past) => past.buyerUserId === buyer.id && past.subjectTitle === title,
    )!;
    const invoice = invoices.add({
      id: idOf(`invoice of ${order.id}`),
      requestedAt: timeText(Date.parse(order.createdAt) + DAY_MS),
      applicantUserId: buyer.id,
      orderId: order.id,
      issuerName: order.payee.displayName,
      itemName: title,
      purchaserName: buyer.nickname,
      amountMinor: order.money.paidMinor,
    });
    invoices.issue(invoice, changes);
    return invoice;
  }

  // Expects an invoice that has been issued, which `issuedFor` sees to. The amount is in minor
  // units: 12_800 is 128.00.
  function refund(invoice: Invoice, amountMinor: number): void {
    const adjustment = invoices.adjust(invoice, amountMinor, idOf(`adjustment of ${invoice.id}`));
    invoices.issueAdjustment(invoice, adjustment);
  }

  refund(issuedFor(lin, '初秋溯溪一日'), 12_800);
  refund(issuedFor(lin, '春日徒步装备团购'), 5990);
  issuedFor(lin, '周末木工体验');
  issuedFor(lin, '年度会员纪念册', { hasDocument: false });
  issuedFor(chen, '周末木工体验');

  for (const [at, [amountMinor, state]] of FEES.entries()) {
    // Steps of 31 days put no two fees in the same month. The zero-based UTC month names the month
    // before: a time in March gives 2, and January's 0 becomes 12.
    const time = world.startedAt - (at + 1) * 31 * DAY_MS;
    const invoice = invoices.add({
      id: idOf(`fee invoice ${at}`),
      requestedAt: timeText(time),
      applicantUserId: lin.id,
      communityId: reading.id,
      invoiceType: 'platform_service_fee',
      issuerName: LEGAL_OPERATOR_NAME,
      itemName: `平台技术服务费（${new Date(time).getUTCMonth() || 12}月）`,
      titleType: 'organization',
      purchaserName: `${reading.name}工作室`,
      amountMinor,
      ...state,
    });
    // A fee with a state keeps it as added; the four without one are issued here.
    if (!state) invoices.issue(invoice);
  }
}
