/*
 * Holds the invoices and their red-letter adjustments in memory and moves them from one state to
 * the next. An invoice enters through `add`, is issued or rejected, and may then be reduced by
 * `adjust` followed by `issueAdjustment`. These steps after `add` go through `change`, which edits
 * the record in place and raises its version. The earlier invoices are put in before the world
 * receives the store.
 */
import { randomUUID } from 'node:crypto';

import { createEvent } from '../events';
import { addToWorld, type World } from '../world';
import { earlierInvoices } from './earlierInvoices';
import { earlierSalesInvoices } from './earlierSalesInvoices';
import type { Invoice, InvoiceAdjustment, NewInvoice } from './invoiceRecords';

/** A member has asked for an invoice. The platform decides its own; a merchant's waits for that merchant. */
export const invoiceRequested = createEvent<Invoice>();

function createInvoices(world: World) {
  /** The newest first. Members and merchants see the same records. */
  const all: Invoice[] = [];
  const adjustments: InvoiceAdjustment[] = [];

  // The version is set after the changes, so a version among them has no effect.
  function change(invoice: Invoice, changes: Partial<Invoice>): void {
    Object.assign(invoice, changes, { version: invoice.version + 1 });
  }

  return {
    all,
    adjustments,
    change,
    byId: (id: string) => all.find((invoice) => invoice.id === id) ?? null,
    // The list is sorted newest first, so this finds the latest invoice of an order that has
    // several.
    ofOrder: (orderId: string) => all.find((invoice) => invoice.orderId === orderId) ?? null,

    add({ requestedAt = world.timestamp(), ...fields }: NewInvoice): Invoice {
      // The serial counts all invoices so far, not those of one day. A third one requested on
      // 2026-03-05 becomes FP202603050003.
      const serial = String(all.length + 1).padStart(4, '0');
      // The given fields are spread last and replace the defaults, for instance when an earlier
      // invoice comes with its own status.
      const invoice: Invoice = {
        id: randomUUID(),
        invoiceRequestNo: `FP${requestedAt.slice(0, 10).replaceAll('-', '')}${serial}`,
        requestedAt,
        orderId: null,
        communityId: null,
        invoiceType: 'consumer_sale',
        invoiceKind: 'ordinary',
        issuerType: 'platform',
        titleType: 'individual',
        status: 'requested',
        lifecycleStatus: 'AWAITING_REVIEW',
        redAdjustedMinor: 0,
        netAmountMinor: fields.amountMinor,
        generation: 1,
        version: 1,
        issuanceMethod: null,
        invoiceNo: null,
        hasDocument: false,
        providerDownloads: 0,
        ...fields,
      };
      all.push(invoice);
      // The sort is done in place because `all` itself is handed out. ISO times sort as text, and
      // the id settles equal times, so the order is stable.
      all.sort((a, b) => b.requestedAt.localeCompare(a.requestedAt) || (a.id < b.id ? 1 : -1));
      return invoice;
    },

    issue(invoice: Invoice, changes: Partial<Invoice> = {}): void {
      // FP202603050003 gets the invoice number 26000000202603050003. The caller's changes come
      // last and can replace any of these values.
      change(invoice, {
        status: 'issued',
        lifecycleStatus: 'DELIVERED',
        issuanceMethod: 'wechat_service_provider',
        invoiceNo: `26000000${invoice.invoiceRequestNo.slice(2)}`,
        hasDocument: true,
        ...changes,
      });
    },

    reject: (invoice: Invoice) => change(invoice, { status: 'rejected', lifecycleStatus: 'REJECTED' }),

    /** A refund takes something off an issued invoice, once its red-letter document is issued. */
    adjust(invoice: Invoice, amountMinor: number, id: string = randomUUID()): InvoiceAdjustment {
      const adjustment: InvoiceAdjustment = {
        id,
        invoiceId: invoice.id,
        amountMinor,
        status: 'pending',
        issuedAt: null,
      };
      adjustments.push(adjustment);
      // The amounts stay as they are until the adjustment is issued.
      change(invoice, { status: 'red_adjustment_pending', lifecycleStatus: 'REVERSAL_PENDING' });
      return adjustment;
    },

    issueAdjustment(invoice: Invoice, adjustment: InvoiceAdjustment): void {
      Object.assign(adjustment, { status: 'issued', issuedAt: world.timestamp() });
      // Starting from the current net amount lets adjustments add up. With 10000 invoiced, 3000
      // off leaves 7000 and a partial state; 7000 more leaves 0, and the invoice is reversed.
      // Issue an adjustment once, since each call subtracts it.
      const netAmountMinor = invoice.netAmountMinor - adjustment.amountMinor;
      change(invoice, {
        netAmountMinor,
        redAdjustedMinor: invoice.amountMinor - netAmountMinor,
        status: netAmountMinor > 0 ? 'partially_red_adjusted' : 'red_adjusted',
        lifecycleStatus: netAmountMinor > 0 ? 'DELIVERED' : 'REVERSED',
      });
    },
  };
}

declare module '../world' {
  interface World {
    invoices: ReturnType<typeof createInvoices>;
  }
}

addToWorld('invoices', (world) => {
  const invoices = createInvoices(world);
  earlierInvoices(world, invoices);
  earlierSalesInvoices(world, invoices);
  return invoices;
});
