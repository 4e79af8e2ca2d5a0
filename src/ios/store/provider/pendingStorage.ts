import { accountScopedKey, securePaymentStorage as storage } from '../../../core/session/sessionStorage';
import { shutPaths } from '../../../platform/shutPaths';
import { ensure } from '../apple/checkoutContext';
import { DIAMOND_ENVIRONMENTS } from '../diamondScopes';
import { parsePendingPurchase } from '../pendingPurchase';
import type { Check } from '../storeValues';

const PREFIX = 'zentrova_pending_store_purchase_v3';
/** An earlier version kept one record for the whole phone. */
const LEGACY_KEY = 'zentrova_pending_store_purchase_v2';

export const pendingPurchaseKey = (accountId: string) => accountScopedKey(PREFIX, accountId);
export const productionPendingKey = (accountId: string) =>
  accountScopedKey(`${PREFIX}_${DIAMOND_ENVIRONMENTS.production.intentNamespace}`, accountId);

export const readPendingPurchase = (accountId: string) => storage.read(pendingPurchaseKey(accountId));

/** Moves the phone's old record to its owner, who needn't be signed in. One that can't be read stays. */
export async function migrateLegacyPendingPurchase(): Promise<void> {
  const { diamondMode } = shutPaths.modes();
  if (diamondMode === 'sandbox' || diamondMode === 'account-sandbox') return;
  const record = parsePendingPurchase(await storage.read(LEGACY_KEY));
  if (!record) return;
  const key = pendingPurchaseKey(record.ownerUserId);
  if ((await storage.read(key)) === null) await storage.write(key, JSON.stringify(record));
  await storage.remove(LEGACY_KEY);
}

/** Whether anything lies under these keys, readable or not, or the phone's old record may be this account's. */
export async function holdsUnsettledRecord(
  accountId: string,
  keys: string[],
  check: Check,
): Promise<boolean> {
  for (const key of [...keys, LEGACY_KEY]) {
    check();
    const text = await storage.read(key);
    check();
    if (text === null) continue;
    const owner = key === LEGACY_KEY ? parsePendingPurchase(text)?.ownerUserId : undefined;
    if ((owner ?? accountId) === accountId) return true;
  }
  return false;
}

export async function assertNoLegacyApplePurchaseRecords(accountId: string, check: Check): Promise<void> {
  const modes = ['production', 'account-sandbox', 'sandbox'] as const;
  const inEach = (prefix: string) =>
    modes.map((mode) => `${prefix}_${DIAMOND_ENVIRONMENTS[mode].intentNamespace}`);
  const prefixes = [PREFIX, ...inEach(PREFIX), ...inEach('ztv_diamond_intent_v1')];
  const keys = prefixes.map((prefix) => accountScopedKey(prefix, accountId));
  ensure(!(await holdsUnsettledRecord(accountId, keys, check)));
}
