import { API_URL } from '../../core/api';
import { queued } from '../../core/journal/exclusive';
import { createJournalRecord } from '../../core/journal/journalRecord';
import { keySlug } from '../../core/journal/keySpellings';
import { accountScopedKey, securePaymentStorage as storage } from '../../core/session/sessionStorage';

export const apiSlug = (): string => keySlug(API_URL);

/**
 * An account's JSON record on the phone. `check` refuses it or answers it tidied, on the way in and out. Reads and
 * changes of one key take turns, whichever store they come from. An empty text counts as none, unless told otherwise.
 */
export function deviceRecord<T>(
  prefix: string,
  accountId: string,
  check: (value: unknown) => T,
  { emptyIsNone = true, parse = (text: string): unknown => JSON.parse(text) } = {},
) {
  const key = accountScopedKey(prefix, accountId);
  const stored = createJournalRecord({ storage, key, unsaved: null });
  const inTurn = <Result>(step: () => Promise<Result>) => queued({ storage, space: 'finance', key }, step);
  const store = (record: T) => stored.write(JSON.stringify(check(record)));
  async function load(): Promise<T | null> {
    const text = await stored.read();
    return text === null || (emptyIsNone && text === '') ? null : check(parse(text));
  }
  return {
    key,
    read: () => inTurn(load),
    write: (record: T) => inTurn(async () => store(record)),
    /** A stored record that can't be read refuses the change, and stays as it is. */
    change: (next: (stored: T | null) => T) => inTurn(async () => store(next(await load()))),
    /** `allow` throws for a record that must stay. One that can't be read stays too. */
    clear: (allow?: (record: T | null) => void) =>
      inTurn(async () => {
        const record = await load();
        allow?.(record);
        await stored.remove();
      }),
  };
}
