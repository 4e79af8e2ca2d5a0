/*
 * Remembers the id of an account's open identity request on the device. All access to one key
 * waits its turn in a queue, so no other step can come between reading the stored id and acting on
 * it. Reserving fills the one place, and completing with the same id frees it.
 */
import type { FinancialSession } from '../../../core/finance/financialRequest';
import { isUuidText } from '../../../core/ids';
import { queued } from '../../../core/journal/exclusive';
import { accountScopedKey, securePaymentStorage as storage } from '../../../core/session/sessionStorage';
import { apiSlug } from '../deviceRecord';

export function requireCurrent(signal: AbortSignal, isCurrent: () => boolean): void {
  if (signal.aborted || !isCurrent()) throw new Error('本次实名操作已停止，请核对原申请');
}

export function canonicalId(value: unknown): string {
  if (!isUuidText(value)) throw new Error('实名原请求编号暂时无法确认');
  // One spelling for each id, so that ids can be compared with `===`.
  return value.toLowerCase();
}

/** The id of the account's one open request, and nothing of what that request says. */
export function kycRequestJournal({ accountId }: FinancialSession) {
  const key = accountScopedKey(`ios_kyc_request_${apiSlug()}`, accountId);
  const inTurn = <T>(step: () => Promise<T>) => queued({ space: 'kyc request', key }, step);
  async function load(): Promise<string | null> {
    const text = await storage.read(key);
    // Damaged text throws here, before a step can overwrite or remove it.
    return text === null ? null : canonicalId(text);
  }
  const changing =
    <T>(step: (id: string, stored: string | null) => Promise<T>) =>
    (requestId: string, signal: AbortSignal, isCurrent: () => boolean) =>
      inTurn(async () => {
        const id = canonicalId(requestId);
        requireCurrent(signal, isCurrent);
        const stored = await load();
        // Asked again because the operation may have been stopped while storage was read.
        requireCurrent(signal, isCurrent);
        return step(id, stored);
      });

  return {
    key,
    read: () => inTurn(load),
    reserve: changing(async (id, stored) => {
      // Even the id that is already stored is refused a second time.
      if (stored) throw new Error('原实名请求仍待核对，不能创建另一请求');
      await storage.write(key, id);
    }),
    /** False when the journal doesn't hold this id. */
    complete: changing(async (id, stored) => {
      if (stored === id) await storage.remove(key);
      return stored === id;
    }),
  };
}
