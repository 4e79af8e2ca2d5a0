import { exclusive } from '../core/journal/exclusive';
import { isRecord, type JsonRecord } from '../core/json';
import { type ClientContext, createScopedPaidPostRequest, uncached } from '../core/request/scopedRequest';

export interface OriginalLookupContext extends ClientContext {
  accountId: string;
  distribution: string;
  /** Whether the server may be asked now. */
  isContractAvailable?: () => boolean;
}

interface Rules<Input, Answer> {
  /** Throws unless the question is well formed. */
  check: (input: Input) => void;
  answer: (input: Input, ask: Ask) => Promise<Answer>;
  /** The answer while the server may not be asked. */
  unavailable: Answer;
  /** Each reply must say false here: a lookup never allows anything to be sent again. */
  canCreate: 'canCreateNewOrder' | 'canCreateNewPurchase';
  failure: () => Error;
}

type Ask = (path: string, query?: Record<string, string | undefined>) => Promise<JsonRecord>;

/**
 * Asks the server for the original of a request whose answer never came, by that request's own key. One
 * question at a time; whatever goes wrong, the outcome stays open and the failure is the same.
 */
export function createOriginalLookup<Input extends { idempotencyKey: string }, Answer>(
  context: OriginalLookupContext,
  { check, answer, unavailable, canCreate, failure }: Rules<Input, Answer>,
) {
  const { token, isCurrent } = context;
  const request = createScopedPaidPostRequest(context);
  const isAvailable = () => context.isContractAvailable?.() === true;
  const lock = { storage: {}, space: 'lookup', key: canCreate };

  async function lookup(input: Input, signal?: AbortSignal): Promise<Answer> {
    if (!token || !isCurrent() || signal?.aborted) throw failure();
    check(input);
    if (input.idempotencyKey.includes(token)) throw failure();
    if (!isAvailable()) return unavailable;
    const ask: Ask = async (path, query = {}) => {
      const reply = await request(path + queryText(query), { ...uncached, retryCount: 0, signal }, token);
      if (!isRecord(reply) || !isAvailable() || reply[canCreate] !== false) throw failure();
      return reply;
    };
    return exclusive(lock, failure, () => answer(input, ask));
  }

  return {
    lookup: (input: Input, signal?: AbortSignal): Promise<Answer> =>
      lookup(input, signal).catch(() => {
        throw failure();
      }),
  };
}

/** "?" and the parameters that are given, in their order. */
export function queryText(query: Record<string, string | undefined>): string {
  const given = Object.entries(query).filter(([, value]) => value !== undefined);
  const text = given.map(([name, value]) => `${name}=${encodeURIComponent(value!)}`).join('&');
  return text && `?${text}`;
}
