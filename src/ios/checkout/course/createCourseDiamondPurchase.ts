import { API_URL } from '../../../core/api';
import { financialRequest } from '../../../core/finance/financialRequest';
import { isSameJsonText } from '../../../core/json';
import { serverNow } from '../../../core/serverClock';
import { CourseDiamondError } from '../../../courses/purchase/diamond/courseDiamondError';
import {
  type CourseDiamondJournal,
  courseDiamondJournal,
  type CourseDiamondJournalRecord as Original,
  type CourseDiamondScope,
} from '../../../courses/purchase/diamond/courseDiamondJournal';
import type {
  CourseDiamondQuote,
  CourseDiamondReceipt,
} from '../../../courses/purchase/diamond/courseDiamondRecords';
import {
  isSameUuid,
  validateCourseDiamondQuote,
  validateCourseDiamondReceipt,
  validateCourseDiamondResolution,
} from '../../../courses/purchase/diamond/courseDiamondValidators';
import { type CourseRequest, type CourseRequests, courseRequests } from './courseRequests';

export interface IOSCourseDiamondConfiguration {
  scope: CourseDiamondScope & { token: string };
  /** False once the page, the account or the token has moved on. */
  current: () => boolean;
  /** Opens the quote and the purchase. */
  enabled: boolean;
  recoveryEnabled: boolean;
  resolutionEnabled?: boolean;
  journal?: CourseDiamondJournal;
  request?: CourseRequest;
}

export interface CourseDiamondRecovery {
  original: Original;
  receipt: CourseDiamondReceipt | null;
  /** Only for a closed request: whether the member could buy anew. */
  retryAllowed?: boolean;
}

/** Names a new quote together with the closed request that it may replace. */
const permitFor = ({ quoteId }: CourseDiamondQuote, { operationKey, closed }: Original) =>
  JSON.stringify([quoteId.toLowerCase(), operationKey, closed?.terminalId]);

const identityOf = ({ api, accountId, courseId, operationKey, quote }: Original) => [
  api,
  accountId,
  courseId,
  operationKey,
  JSON.stringify(quote),
];

/** Buys a course with diamonds on iOS: a quote, one debit under a recorded key, and what became of that key. */
export function createCourseDiamondPurchase(configuration: IOSCourseDiamondConfiguration) {
  const { scope, current, enabled, recoveryEnabled, resolutionEnabled } = configuration;
  const {
    journal = courseDiamondJournal(scope),
    request = (path, options) => financialRequest(scope, path, options, current),
  } = configuration;
  let isBusy = false;
  let permit: string | null = null;

  const checkedQuote = (value: unknown) => validateCourseDiamondQuote(value, scope.courseId, serverNow());

  async function alone<T>(
    signal: AbortSignal,
    operation: (server: CourseRequests) => Promise<T>,
  ): Promise<T> {
    const server = courseRequests(scope, request, signal, current);
    server.check();
    if (isBusy) throw new CourseDiamondError('existing');
    isBusy = true;
    try {
      const result = await operation(server);
      server.check();
      return result;
    } finally {
      isBusy = false;
    }
  }

  function acknowledge(server: CourseRequests, original: Original, reply: unknown): Promise<Original> {
    const receipt = validateCourseDiamondReceipt(reply, original.quote, original.receipt);
    return journal.acknowledge(original, receipt, server.isCurrent);
  }

  async function quote(server: CourseRequests): Promise<CourseDiamondQuote> {
    if (!enabled) throw new CourseDiamondError('unavailable');
    permit = null;
    const earlier = await journal.read();
    if (earlier && !earlier.closed) throw new CourseDiamondError('existing');
    if (!(await server.isEligible())) throw new CourseDiamondError('rights');
    await server.proveIdentity();
    const offered = checkedQuote(await server.post('diamond-quote', {}));
    if (earlier && isSameUuid(earlier.quote.quoteId, offered.quoteId)) throw new CourseDiamondError('quote');
    permit = earlier && permitFor(offered, earlier);
    return offered;
  }

  /** After a failed debit the record stays open, and refuses every other purchase until it's settled. */
  async function purchase(server: CourseRequests, offered: CourseDiamondQuote): Promise<Original> {
    if (!enabled) throw new CourseDiamondError('unavailable');
    const agreed = checkedQuote(offered);
    const earlier = await journal.read();
    if (earlier?.closed && permit !== permitFor(agreed, earlier)) throw new CourseDiamondError('existing');
    if (!(await server.isEligible(agreed.diamondAmount))) throw new CourseDiamondError('rights');
    permit = null;
    await server.proveIdentity();
    const original = await journal.begin(agreed, server.isCurrent);
    const debit = { quoteId: agreed.quoteId, operationKey: original.operationKey };
    return acknowledge(server, original, await server.post('diamond-purchase', debit));
  }

  async function recover(server: CourseRequests): Promise<CourseDiamondRecovery | null> {
    if (!recoveryEnabled) throw new CourseDiamondError('recovery');
    const original = await journal.read();
    if (!original) return null;
    if (original.closed) return { original, receipt: null, retryAllowed: await server.isEligible() };
    await server.proveIdentity();
    const reply = await server.get(
      `diamond-purchase?operationKey=${encodeURIComponent(original.operationKey)}`,
    );
    if (reply === null) return { original, receipt: null };
    const settled = await acknowledge(server, original, reply);
    return { original: settled, receipt: settled.receipt };
  }

  async function resolveOriginal(server: CourseRequests, confirmed: boolean, expected: Original) {
    if (resolutionEnabled !== true || !confirmed) throw new CourseDiamondError('resolution');
    permit = null;
    if ((scope.api ?? API_URL) !== API_URL) throw new CourseDiamondError('retired');
    const open = await journal.read();
    if (!open || open.api !== API_URL) throw new CourseDiamondError('stored');
    if (!isSameJsonText(identityOf(open), identityOf(expected))) throw new CourseDiamondError('retired');
    await server.proveIdentity();
    const reply = await server.post('diamond-purchase/resolve', {
      quoteId: open.quote.quoteId,
      operationKey: open.operationKey,
      confirmClose: true,
    });
    const resolution = validateCourseDiamondResolution(reply, open);
    const original = await (resolution.outcome === 'receipt_found'
      ? acknowledge(server, open, resolution.receipt)
      : journal.close(open, resolution, server.isCurrent));
    return { original, resolution };
  }

  return {
    readLocal: () => journal.read(),
    quote: (signal: AbortSignal) => alone(signal, quote),
    purchase: (offered: CourseDiamondQuote, signal: AbortSignal) =>
      alone(signal, (server) => purchase(server, offered)),
    recover: (signal: AbortSignal) => alone(signal, recover),
    /** Has the server settle the key for good. `expected` is the record that the member was asked about. */
    resolveOriginal: (signal: AbortSignal, confirmed: boolean, expected: Original) =>
      alone(signal, (server) => resolveOriginal(server, confirmed, expected)),
  };
}
