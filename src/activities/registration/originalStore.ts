import { checkedBy } from '../../core/currentness/checkedBy';
import { isSameJson } from '../../core/journal/fingerprints';
import { parseJsonRecord } from '../../core/json';
import { untilRestart } from '../../platform/untilRestart';
import type { RegistrationRecoveryPersistence } from '../retention/createAndroidRegistrationRecoveryPersistence';
import { originalKey, type RegistrationScope } from '../retention/registrationScope';
import type { RegistrationRetentionSnapshot } from '../retention/retentionRecords';
import { type ActivityRegistrationOriginal, originalOf } from './originalRecord';
import { originalRefusal, orRefuse, refuseUnless } from './originalRefusal';

export interface RegistrationOriginalReading {
  /** The text as it's stored; null when the retention alone knows of the original. */
  raw: string | null;
  /** One that is read-only is still looked up, and never sent again. */
  original: Omit<ActivityRegistrationOriginal, 'body'> & { body?: string; readOnly?: true };
  retained?: RegistrationRetentionSnapshot;
}

/** The keys whose write went wrong. Nobody knows what lies under them until the app has started again. */
const blockedOriginals = untilRestart(new Set<string>());

export type OriginalStore = ReturnType<typeof createOriginalStore>;

/** The one original of a scope. It's written once and never replaced. */
export function createOriginalStore(
  scope: RegistrationScope,
  persistence: RegistrationRecoveryPersistence,
  isCurrent: () => boolean,
) {
  const key = originalKey(scope);
  const { retention } = persistence;
  const isUsable = () => isCurrent() && !blockedOriginals.has(key);
  const check = (): void => refuseUnless(isUsable());
  const checked = checkedBy(check);
  const readText = () => checked(() => orRefuse(() => persistence.read(key)));

  async function read(): Promise<RegistrationOriginalReading | null> {
    const retained = retention?.available() ? await checked(() => retention.read(scope)) : undefined;
    const tracked = retained?.original;
    if (tracked && retained.phase !== 'body_present') {
      const { requestKey, ticketId } = tracked;
      const original = { version: 1, scope, requestKey, ticketId, amountMinor: 0, readOnly: true } as const;
      return { raw: null, original, retained };
    }

    const raw = await readText();
    if (raw === null) {
      refuseUnless(!retained || retained.phase === 'absent');
      return null;
    }
    const original = originalOf(scope).require(parseJsonRecord(raw), originalRefusal);
    const { requestKey, ticketId, amountMinor, body } = original;
    if (tracked && retention) {
      const fingerprint = await checked(() => orRefuse(() => retention.fingerprint(body)));
      refuseUnless(isSameJson(tracked, { ...tracked, requestKey, ticketId, amountMinor, fingerprint }));
    } else if (amountMinor === 0 && retention && !retention.available()) {
      return { raw, original: { ...original, readOnly: true }, retained };
    }
    return { raw, original, retained };
  }

  async function requireUnchanged({ raw, retained }: RegistrationOriginalReading): Promise<void> {
    if (raw !== null) return refuseUnless((await readText()) === raw);
    refuseUnless(retention && isSameJson(await checked(() => retention.read(scope)), retained));
  }

  /** Answers the stored text. Only a free original goes through the retention. */
  async function write(original: ActivityRegistrationOriginal): Promise<string> {
    const tracking = original.amountMinor === 0 ? retention : undefined;
    refuseUnless(!tracking || tracking.available());
    const text = JSON.stringify(originalOf(scope).require(original, originalRefusal));
    try {
      if (tracking) {
        const reserved = await checked(() => tracking.reserve(scope, original, text));
        await tracking.commit(reserved, text);
      } else {
        refuseUnless(await persistence.commitIfUnchangedDurably(key, null, text));
      }
      refuseUnless((await readText()) === text);
    } catch {
      blockedOriginals.add(key);
      throw originalRefusal();
    }
    return text;
  }

  return { key, persistence, isUsable, check, checked, read, requireUnchanged, write };
}
