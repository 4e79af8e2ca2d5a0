/*
 * Works out a merchant's accounts from the orders, refunds and invoices each time they are asked
 * for, and stores nothing of its own. `salesOf` turns paid orders into sales with fees and a
 * settlement date; the settlements, the dashboard and the list of fees are all built on it, so
 * their figures agree. The rest prepares invoices and adjustments for the app and converts between
 * storage keys and the file references that stand for them. Money is counted in whole minor units
 * throughout.
 */
import { idOf } from '../ids';
import type { World } from '../world';
import type { Invoice, InvoiceAdjustment } from './invoiceRecords';
import { merchantProfileIdOf } from './merchants';
import { allOrders, type MemberOrder } from './orders';
import { DAY_MS, timeText } from './time';

const IN_YUAN = { currency: 'CNY', minorUnitScale: 100 };

/**
 * Fees are in basis points, hundredths of a percent: 60 is 0.6 percent and 500 is 5 percent.
 */
const CHANNEL_FEE_BPS = 60;
const PLATFORM_FEE_BPS = 500;
const WEEK_MS = 7 * DAY_MS;
/**
 * Refunded orders count too, since money did come in for them.
 */
const PAID: MemberOrder['status'][] = ['paid', 'partially_refunded', 'refunded'];

/**
 * Rounds down to a whole minor unit: 60 basis points of 9999 is 59.994 and gives 59. The fraction
 * stays with the merchant.
 */
const share = (minor: number, bps: number) => Math.floor((minor * bps) / 10_000);
const sum = <Item>(items: Item[], amountOf: (item: Item) => number) =>
  items.reduce((total, item) => total + amountOf(item), 0);

/** What a community's merchant has been paid for, newest first. Money is settled by the week, a week later. */
function salesOf(world: World, communityId: string) {
  return allOrders(world)
    .filter((order) => order.communityId === communityId && order.payee.type === 'merchant')
    .filter(({ status }) => PAID.includes(status))
    .map((order) => {
      const { paidMinor } = order.money;
      const refundedMinor = world.refunds.refundedOf(order);
      // Fees are taken on what is left after refunds. Of 10000 paid and 2000 refunded, 8000 is
      // kept; the fees are 48 and 400, and the merchant gets 7552.
      const kept = paidMinor - refundedMinor;
      const channelFeeMinor = share(kept, CHANNEL_FEE_BPS);
      const platformFeeMinor = share(kept, PLATFORM_FEE_BPS);
      // Weeks are counted from the Unix epoch, so they begin on Thursday at 00:00 UTC. An order
      // from week 1, say day 10, settles when week 3 begins, on day 21. That is more than 7 and at
      // most 14 days after the order.
      const settlesAt = (Math.floor(Date.parse(order.createdAt) / WEEK_MS) + 2) * WEEK_MS;
      return {
        orderId: order.id,
        orderNo: order.orderNo,
        subjectTitle: order.subjectTitle,
        orderStatus: order.status,
        providerStatus: order.status === 'paid' ? 'succeeded' : order.status,
        splitStatus: settlesAt <= world.now() ? 'succeeded' : 'pending',
        paidMinor,
        refundedMinor,
        channelFeeMinor,
        platformFeeMinor,
        promotionMinor: 0,
        contributionMinor: 0,
        reserveMinor: 0,
        beneficiaryNetMinor: kept - channelFeeMinor - platformFeeMinor,
        createdAt: order.createdAt,
        settlementEligibleAt: timeText(settlesAt),
        settledAt: settlesAt <= world.now() ? timeText(settlesAt) : null,
        ...IN_YUAN,
      };
    });
}

function settlementsOf(communityId: string, sales: ReturnType<typeof salesOf>) {
  // Sales with the same settlement date form one settlement. A set keeps the order of first
  // appearance, so the settlements come in the order of the sales.
  return [...new Set(sales.map((sale) => sale.settlementEligibleAt))].map((day) => {
    const ofWeek = sales.filter((sale) => sale.settlementEligibleAt === day);
    // Each date comes from a sale, so there is at least one. The status follows from the date, so
    // the first sale can speak for the week.
    const status = ofWeek[0]!.splitStatus;
    // The period is the week in which the orders were placed: a settlement on day 21 covers days 7
    // to 14. The id comes from the community and the date, so it's the same on each call.
    return {
      id: idOf(`settlement of ${communityId} on ${day}`),
      settlementNo: `JS${day.slice(0, 10).replaceAll('-', '')}`,
      status,
      periodStart: timeText(Date.parse(day) - 2 * WEEK_MS),
      periodEnd: timeText(Date.parse(day) - WEEK_MS),
      grossMinor: sum(ofWeek, (sale) => sale.paidMinor),
      refundMinor: sum(ofWeek, (sale) => sale.refundedMinor),
      channelFeeMinor: sum(ofWeek, (sale) => sale.channelFeeMinor),
      platformFeeMinor: sum(ofWeek, (sale) => sale.platformFeeMinor),
      netMinor: sum(ofWeek, (sale) => sale.beneficiaryNetMinor),
      settledAt: status === 'succeeded' ? day : null,
      failureReason: null,
      ...IN_YUAN,
    };
  });
}

export const invoicesOfCommunity = ({ invoices }: World, communityId: string) =>
  invoices.all.filter((invoice) => invoice.communityId === communityId);

/**
 * An adjustment doesn't name its community, so it's found through the invoice. One whose invoice
 * is unknown is left out.
 */
export const adjustmentsOfCommunity = ({ invoices }: World, communityId: string) =>
  invoices.adjustments.filter(({ invoiceId }) => invoices.byId(invoiceId)?.communityId === communityId);

/**
 * Invoices that the platform issues itself are no task for the merchant.
 */
export const waitsForMerchant = ({ issuerType, status }: Invoice) =>
  issuerType === 'community_merchant' && (status === 'requested' || status === 'reviewing');

export function dashboardOf(world: World, communityId: string) {
  const merchant = world.merchants.of(communityId);
  // Read once and used for both the settlements and the totals, which keeps them consistent.
  const orders = salesOf(world, communityId);
  const settlements = settlementsOf(communityId, orders);
  // Adds up the net amounts of the settlements in one state. Each is either pending or succeeded,
  // so the two sums make up the merchant's whole net amount.
  const settled = (status: string) => sum(settlements, (one) => (one.status === status ? one.netMinor : 0));
  const refunds = world.refunds.ofCommunity(communityId);
  const adjustments = adjustmentsOfCommunity(world, communityId);
  return {
    communityId,
    generatedAt: world.timestamp(),
    merchant: merchant && {
      id: merchant.id,
      legalName: merchant.legalName,
      status: merchant.status,
      riskStatus: merchant.riskStatus,
      riskReason: null,
    },
    orderCount: orders.length,
    orders,
    settlements,
    totals: {
      grossSalesMinor: sum(orders, (sale) => sale.paidMinor),
      refundedMinor: sum(orders, (sale) => sale.refundedMinor),
      channelFeeMinor: sum(orders, (sale) => sale.channelFeeMinor),
      platformFeeMinor: sum(orders, (sale) => sale.platformFeeMinor),
      promotionMinor: 0,
      contributionMinor: 0,
      reserveMinor: 0,
      beneficiaryNetMinor: sum(orders, (sale) => sale.beneficiaryNetMinor),
      pendingSettlementMinor: settled('pending'),
      settledMinor: settled('succeeded'),
      negativeMinor: 0,
      refundTaskCount: refunds.filter(({ status }) => status === 'owner_review').length,
      invoiceTaskCount: invoicesOfCommunity(world, communityId).filter(waitsForMerchant).length,
      invoiceAdjustmentTaskCount: adjustments.filter(({ status }) => status === 'pending').length,
      reconciliationExceptionCount: refunds.filter(({ status }) => status === 'failed').length,
    },
    ...IN_YUAN,
  };
}

function feeStatus(grossMinor: number, netMinor: number) {
  // Equality is tested first, so a fee that rounds down to 0 on a tiny sale counts as recognised
  // and not as reversed.
  if (netMinor === grossMinor) return 'recognized';
  return netMinor === 0 ? 'reversed' : 'partially_reversed';
}

/** The platform's fee on each sale. A refund takes its share of the fee back. */
export const feesOf = (world: World, communityId: string) =>
  salesOf(world, communityId).map(({ orderId, paidMinor, platformFeeMinor, createdAt }) => {
    // The gross fee is on the full payment, while the sale's own fee is on what was kept. With
    // 10000 paid and 2000 refunded, the fee is 500 gross and 400 net, so 100 is reversed.
    const grossFeeMinor = share(paidMinor, PLATFORM_FEE_BPS);
    return {
      id: idOf(`fee of ${orderId}`),
      communityId,
      merchantProfileId: merchantProfileIdOf(communityId),
      orderId,
      status: feeStatus(grossFeeMinor, platformFeeMinor),
      recognizedAt: createdAt,
      grossFeeMinor,
      reversedFeeMinor: grossFeeMinor - platformFeeMinor,
      netFeeMinor: platformFeeMinor,
      createdAt,
      currency: 'CNY',
    };
  });

/** The rates that an order was placed under, and how far its money has come. */
export function orderTerms(world: World, { money: { paidMinor }, status, createdAt }: MemberOrder) {
  const channelFeeMinor = share(paidMinor, CHANNEL_FEE_BPS);
  const after = (days: number) => {
    const time = Date.parse(createdAt) + days * DAY_MS;
    // A step has its time only once that moment has come for a paid order. Eight days after the
    // order, the first two steps are filled in and the settlement is still null. A full refund
    // leaves only the first step; a partial one stops nothing.
    const isReached = PAID.includes(status) && time <= world.now() && (days === 0 || status !== 'refunded');
    return isReached ? timeText(time) : null;
  };
  return {
    money: {
      paidMinor,
      listPriceMinor: paidMinor,
      discountMinor: 0,
      channelFeeMinor,
      distributableMinor: paidMinor - channelFeeMinor,
      platformFeeBps: PLATFORM_FEE_BPS,
      beneficiaryBps: 10_000 - PLATFORM_FEE_BPS,
      reserveBps: 0,
    },
    fulfillmentCompletedAt: after(0),
    truthVerifiedAt: after(7),
    settledAt: after(10),
  };
}

/**
 * The last part is derived from the encoded one, which lets `objectKeyOf` compute it again and
 * compare.
 */
const signed = (encoded: string) => `idoc1.${encoded}.${idOf(encoded).slice(0, 8)}`;

/** The name under which the server knows an uploaded PDF. In a grant, it also says for whom and for what. */
export const fileReferenceOf = (objectKey: string, claims: object = {}) =>
  signed(Buffer.from(JSON.stringify({ objectKey, ...claims })).toString('base64url'));

/**
 * The way back from `fileReferenceOf`. Anything that isn't such a reference gives an empty string
 * and doesn't throw, so callers must check for that.
 */
export function objectKeyOf(reference: unknown): string {
  const encoded = String(reference).split('.')[1] ?? '';
  // Picks the key out by pattern, because parsing would throw on text that isn't JSON.
  const key = /"objectKey":"([^"]+)"/.exec(Buffer.from(encoded, 'base64url').toString())?.[1] ?? '';
  // The whole reference is rebuilt and compared strictly, so a changed ending or a value that
  // isn't a string gives no key.
  return signed(encoded) === reference ? key : '';
}

/** An invoice as the member who asked for it gets it. */
export function invoiceView(invoice: Invoice) {
  // An invoice without an uploaded file gets a key under `drawn/` made from its id.
  const { id, objectKey = `drawn/${id}`, issuanceMethod, invoiceNo } = invoice;
  // The provider's ids are given only for invoices issued through the service provider; for others
  // they are null.
  const isWithProvider = issuanceMethod === 'wechat_service_provider';
  return {
    ...invoice,
    ...IN_YUAN,
    purchaserTaxNoMasked: invoice.purchaserTaxNo?.replace(/.(?=.{4})/g, '*') ?? null,
    invoiceFileReference: invoice.hasDocument ? fileReferenceOf(objectKey) : null,
    providerApplicationId: isWithProvider ? idOf(`application for ${id}`) : null,
    providerInvoiceId: isWithProvider ? invoiceNo : null,
  };
}

export const merchantInvoiceView = (invoice: Invoice) => ({
  ...invoiceView(invoice),
  merchantProfileId: merchantProfileIdOf(invoice.communityId ?? ''),
});

/**
 * The storage key is taken out of the result. The app gets a file reference in its place, and only
 * once the adjustment is issued.
 */
export const adjustmentView = ({ objectKey, ...adjustment }: InvoiceAdjustment) => ({
  ...adjustment,
  ...IN_YUAN,
  redInvoiceFileReference:
    adjustment.status === 'issued' ? fileReferenceOf(objectKey ?? `drawn/${adjustment.id}`) : null,
});
