/*
 * Supplies invoice tests with an application, the tax items of the reading club and the patterns
 * of two calls. In addApplication the given fields come last and so override the defaults, the
 * community included.
 */
import type { World } from '../../../sandbox/world';
import type { Invoice } from '../../../sandbox/world/invoiceRecords';
import { taxItemsOf } from '../../../sandbox/world/taxItems';

/** A buyer's application that waits for the reading club. */
export const addApplication = (world: World, fields?: Partial<Invoice>) =>
  world.invoices.add({
    applicantUserId: world.accounts.chen.id,
    communityId: world.communities.reading.id,
    issuerType: 'community_merchant',
    issuerName: '读书会',
    itemName: '冬季共读营',
    purchaserName: '陈知远',
    amountMinor: 19_900,
    ...fields,
  });

/**
 * The path runs from community to merchant to invoice setup, so the community must already have a
 * merchant.
 */
export const readingTaxItems = ({ invoiceSetups, merchants, communities }: World) =>
  taxItemsOf(invoiceSetups.of(merchants.of(communities.reading.id)!)).taxItems;

export const WORKSPACE = 'GET /invoice-management/communities/{id}';
export const APPROVE = 'POST /invoice-management/communities/{id}/invoices/{invoiceId}/approve';
