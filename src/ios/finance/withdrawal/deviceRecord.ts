import { API_URL } from '../../../core/api';
import { queued } from '../../../core/journal/exclusive';
import { keySlug } from '../../../core/journal/keySpellings';
import { accountScopedKey, securePaymentStorage } from '../../../core/session/sessionStorage';

export const apiSlug = (): string => keySlug(API_URL);

/**
 * An account's JSON record on the phone. `check` refuses it or answers it tidied, on the way in and out. Reads and
 * changes of one key take turns, whichever store they come from.
 */
export function deviceRecord<T>(prefix: string, accountId: string, check: (value: unknown) => T) {
  const key = accountScopedKey(prefix, accountId);
  const inTurn = <Result>(step: () => Promise<Result>) => queued({ space: 'earnings', key }, step);
  const store = (record: T) => securePaymentStorage.write(key, JSON.stringify(check(record)));
  async function load(): Promise<T | null> {
    const text = await securePaymentStorage.read(key);
    return text ? check(JSON.parse(text)) : null;
  }
  return {
    key,
    read: () => inTurn(load),
    write: (record: T) => inTurn(() => store(record)),
    /** A stored record that can't be read refuses the change, and stays as it is. */
    change: (next: (stored: T | null) => T) => inTurn(async () => store(next(await load()))),
    /** `allow` throws for a record that must stay. One that can't be read stays too. */
    clear: (allow?: (stored: T | null) => void) =>
      inTurn(async () => {
        const stored = await load();
        allow?.(stored);
        await securePaymentStorage.remove(key);
      }),
  };
}
