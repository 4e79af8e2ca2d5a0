/*
 * Shows a merchant's finance managers the consumer invoice applications of their community and
 * hands them to the provider, either by approval or automatically on request. Both ways must pass
 * mayIssue and end in handToProvider, which marks the invoice ACCEPTED and leaves the outcome to a
 * later verdict. An approved verdict issues the invoice; another makes it FAILED_RETRYABLE, from
 * which it can be approved again.
 */
import { found, textOf } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import type { Invoice } from '../world/invoiceRecords';
import { invoiceRequested } from '../world/invoices';
import { type InvoiceSetup, policyView } from '../world/invoiceSetup';
import { taxItemsOf } from '../world/taxItems';
import { managedSetup } from './invoiceSetup';

/**
 * ACCEPTED isn't listed, so an application that is already with the provider can't be handed over
 * a second time.
 */
const APPROVABLE = ['AWAITING_REVIEW', 'FAILED_RETRYABLE', 'REISSUE_PENDING'];

/**
 * The approval searches this same list, so the id of another community's invoice answers
 * INVOICE_NOT_FOUND.
 */
const applicationsOf = ({ invoices }: World, { merchant }: InvoiceSetup) =>
  invoices.all.filter(
    ({ communityId, invoiceType }) => communityId === merchant.communityId && invoiceType === 'consumer_sale',
  );

const applicationView = ({ merchant }: InvoiceSetup, invoice: Invoice) => ({
  ...invoice,
  merchantProfileId: merchant.id,
  scene: 'wechat_pay',
});

/**
 * Each condition must hold. A special invoice needs specialEnabled, even where ordinaryEnabled is
 * on, and one that is being issued by hand stays out of the provider's way.
 */
const mayIssue = ({ capability, policy }: InvoiceSetup, invoice: Invoice) =>
  capability?.status === 'ENABLED' &&
  (invoice.invoiceKind === 'special' ? policy.specialEnabled : policy.ordinaryEnabled) &&
  invoice.issuanceMethod !== 'manual' &&
  APPROVABLE.includes(invoice.lifecycleStatus);

/** The provider takes an application at once, and issues it as a 'merchant invoice'. */
function handToProvider({ invoices, later }: World, invoice: Invoice): void {
  invoices.change(invoice, {
    status: 'reviewing',
    lifecycleStatus: 'ACCEPTED',
    issuanceMethod: 'wechat_service_provider',
  });
  later.add('merchant invoice', (verdict) => {
    // The verdict arrives later. If the invoice has left ACCEPTED by then, the verdict is dropped.
    if (invoice.lifecycleStatus !== 'ACCEPTED') return;
    if (verdict === 'approved') invoices.issue(invoice);
    else invoices.change(invoice, { lifecycleStatus: 'FAILED_RETRYABLE' });
  });
}

invoiceRequested.on((invoice, world) => {
  const merchant = world.merchants.of(invoice.communityId);
  if (!merchant || invoice.issuerType !== 'community_merchant') return;
  const setup = world.invoiceSetups.of(merchant);
  const isAutomatic = setup.policy.processingMode === 'AUTO_AFTER_APPLICATION';
  // An application that doesn't qualify is left as it is, and can still be approved through the
  // route once mayIssue holds.
  if (isAutomatic && mayIssue(setup, invoice)) handToProvider(world, invoice);
});

/** The workspace of a merchant's automatic invoicing, and the approval of one application. */
export const managedInvoiceRoutes = routes({
  'GET /invoice-management/communities/{id}': ({ params, account }, world) => {
    const setup = managedSetup(world, params.id, account, 'finance.manage');
    const { id, legalName, status, riskStatus } = setup.merchant;
    return {
      merchant: { id, legalName, status, riskStatus },
      policy: policyView(setup),
      capability: setup.capability,
      paths: [
        { id: 'C', manual: false, missing: setup.capability?.status === 'ENABLED' ? [] : ['开票授权'] },
      ],
      ...taxItemsOf(setup),
      invoices: applicationsOf(world, setup).map((invoice) => applicationView(setup, invoice)),
    };
  },

  'POST /invoice-management/communities/{id}/invoices/{invoiceId}/approve': (
    { params, account, body },
    world,
  ) => {
    const setup = managedSetup(world, params.id, account, 'finance.manage');
    const named = applicationsOf(world, setup).find(({ id }) => id === params.invoiceId);
    const invoice = found(named, 'INVOICE_NOT_FOUND', '开票申请不存在');
    if (!mayIssue(setup, invoice)) throw refuse(409, 'INVOICE_NOT_APPROVABLE', '这张申请当前不能审核');
    // The tax item has to be one of this setup's own and active; an unknown id fails like an
    // inactive one.
    const hasTaxItem = taxItemsOf(setup).taxItems.some(({ id, active }) => active && id === body.taxItemId);
    if (!hasTaxItem || !textOf(body.reason))
      throw refuse(422, 'VALIDATION_ERROR', '请选择税目并填写审核说明');
    handToProvider(world, invoice);
    return applicationView(setup, invoice);
  },
});
