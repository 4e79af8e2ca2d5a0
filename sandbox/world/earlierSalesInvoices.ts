/*
 * Adds the invoices for which a community's merchant, not the platform, is the issuer. Orders are
 * chosen by their place among the community's past orders, and each invoice is then left waiting,
 * issued, rejected or adjusted. Places must not meet, because the invoice id comes from the order
 * id.
 */
import { idOf } from '../ids';
import type { World } from '../world';
import type { Invoice } from './invoiceRecords';
import { DAY_MS, timeText } from './time';

/** The invoices that buyers have asked the reading club's merchant for. The hiking club has one. */
export function earlierSalesInvoices(world: World, invoices: World['invoices']): void {
  const { reading, hiking } = world.communities;
  const soldBy = ({ id }: { id: string }) => world.pastOrders.filter((order) => order.communityId === id);

  // Places count from 0, or from the end when negative. As 19 and -6 are both used, the reading
  // club needs at least 26 orders to keep them apart. `facts` come last and override the defaults.
  function requested(place: number, facts?: Partial<Invoice>, seller = reading): Invoice {
    const order = soldBy(seller).at(place)!;
    return invoices.add({
      id: idOf(`invoice of ${order.id}`),
      requestedAt: timeText(Date.parse(order.createdAt) + DAY_MS),
      applicantUserId: order.buyerUserId,
      orderId: order.id,
      communityId: seller.id,
      issuerType: 'community_merchant',
      issuerName: order.payee.displayName,
      itemName: order.subjectTitle,
      purchaserName: world.accounts.byId(order.buyerUserId)!.nickname,
      amountMinor: order.money.paidMinor,
      ...facts,
    });
  }

  /** These two orders are being refunded. */
  function refunded(place: number) {
    const invoice = requested(place);
    invoices.issue(invoice, { issuanceMethod: 'manual' });
    return [
      invoice,
      invoices.adjust(invoice, invoice.amountMinor, idOf(`adjustment of ${invoice.id}`)),
    ] as const;
  }

  // The adjustment for place 6 is left unissued; the one for place 13 goes on to
  // `issueAdjustment`, which takes the returned pair as its arguments.
  refunded(6);
  invoices.issueAdjustment(...refunded(13));
  for (const place of [3, 17, 18, 19]) invoices.issue(requested(place));
  invoices.reject(requested(-6));
  requested(-5, { status: 'reviewing', issuanceMethod: 'manual' });
  requested(-3, {
    titleType: 'organization',
    purchaserName: '杭州青禾文化传播有限公司',
    purchaserTaxNo: '91330106MA27X8K21Q',
  });
  requested(-2);
  requested(-1);
  requested(-1, {}, hiking);
}
