/*
 * Reads and changes the invoice policy of a community's merchant, and syncs its authorisation.
 * Every route reaches the set-up through managedSetup, which checks the account's capability
 * before it looks for a merchant. A policy can be saved under an idempotency key, whose outcome
 * can be asked for later, or directly against an expected version.
 */
import { found } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { type InvoiceSetup, policyView, setAuthorization } from '../world/invoiceSetup';
import { savePolicyOnce } from '../world/policySaves';
import { managedCommunity } from './communities';

/** The set-up of a community's merchant, for someone with one of these capabilities. */
export function managedSetup(world: World, id: string, account: Account, ...anyOf: string[]): InvoiceSetup {
  const merchant = world.merchants.of(managedCommunity(world, id, account, ...anyOf).id);
  return world.invoiceSetups.of(found(merchant, 'MERCHANT_NOT_FOUND', '社群尚未开通收款商户'));
}

const SCOPE_SWITCHES = ['ordinaryEnabled', 'specialEnabled', 'nonWechatEnabled'];
/**
 * These may be changed with finance.manage alone; any other policy field also needs
 * merchant.manage.
 */
const DELIVERY_SWITCHES = ['siteDeliveryEnabled', 'emailDeliveryEnabled', 'walletDeliveryEnabled'];

/**
 * Accepts a field only if its name is known and its value has the right type. One bad field
 * refuses the whole save.
 */
const isChange = ([name, value]: [string, unknown]) =>
  name === 'processingMode'
    ? value === 'MANUAL_REVIEW' || value === 'AUTO_AFTER_APPLICATION'
    : [...SCOPE_SWITCHES, ...DELIVERY_SWITCHES].includes(name) && typeof value === 'boolean';

/** A merchant's invoice policy, and its authorisation with WeChat's invoicing service. */
export const invoiceSetupRoutes = routes({
  'GET /invoice-management/communities/{id}/policy': ({ params, account }, world) =>
    policyView(managedSetup(world, params.id, account, 'finance.manage')),

  'PUT /invoice-management/communities/{id}/policy': ({ params, account, body, headers }, world) => {
    const setup = managedSetup(world, params.id, account, 'finance.manage');
    // The version is split off so that it doesn't count as a change: a body with nothing else is
    // refused as empty.
    const { expectedVersion, ...changes } = body;
    const fields = Object.entries(changes);
    if (!fields.length || !fields.every(isChange)) throw refuse(400, 'VALIDATION_ERROR', '开票政策字段无效');
    // Switching emailDeliveryEnabled passes here, but sending specialEnabled along with it asks
    // for the second capability.
    if (fields.some(([name]) => !DELIVERY_SWITCHES.includes(name))) {
      managedCommunity(world, params.id, account, 'merchant.manage');
    }
    const key = headers['idempotency-key'];
    if (key) {
      // A keyed save hands over the whole body, expectedVersion included, and returns before the
      // checks below. A rule added there doesn't reach this path.
      const saveReceipt = savePolicyOnce(world, setup, account, key, body);
      return { ...policyView(setup), saveReceipt };
    }
    // Of two saves that both expect version 3, the first makes it 4 and the second gets the 409.
    if (expectedVersion !== setup.policy.version) throw refuse(409, 'VERSION_CONFLICT', '开票政策已被修改');
    if (changes.processingMode === 'AUTO_AFTER_APPLICATION' && setup.capability?.status !== 'ENABLED') {
      throw refuse(422, 'INVOICE_CAPABILITY_REQUIRED', '尚未取得开票授权');
    }
    Object.assign(setup.policy, changes, { version: setup.policy.version + 1 });
    return policyView(setup);
  },

  'GET /invoice-management/communities/{id}/policy/save-requests/{key}': ({ params, account }, world) => {
    const { merchant } = managedSetup(world, params.id, account, 'finance.manage');
    // The key is looked up under this account and merchant, so a receipt saved by another account
    // isn't found.
    const receipt = world.policySaves.get(`${account.id} ${merchant.id} ${params.key}`);
    if (receipt) return { status: receipt.status, receipt };
    // A missing receipt is no proof that the save wasn't applied, and the answer says so.
    return { status: 'not_found', provesNotApplied: false, mayStartNewIntent: false };
  },

  'POST /invoice-management/communities/{id}/capability/sync': ({ params, account }, world) => {
    const setup = managedSetup(world, params.id, account, 'finance.manage');
    // A merchant without an authorisation gets one as NOT_INVITED, so that there is a record to
    // stamp.
    const capability = setup.capability ?? setAuthorization(setup, 'NOT_INVITED', world.now());
    const now = world.timestamp();
    return Object.assign(capability, { lastSyncedAt: now, lastSuccessfulSyncAt: now });
  },
});
