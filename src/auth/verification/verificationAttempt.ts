/*
 * Runs one verification: it fetches the configuration, shows the page's document, answers the
 * page's messages and hands the final token to the gate as a notice. Messages pass through
 * receiveMessage, which checks content and then source, before receive sends them on to the solver
 * or the server. All steps share the flags in the closure of startVerificationAttempt, and ended
 * is the one that stops everything. Since work continues after each await, every such continuation
 * has to look at ended before it reports anything.
 */
import { isSafeInteger } from '../../core/json';
import type { ApiRequest } from '../../core/request/apiClient';
import type { Clock } from '../../platform/ports';
import {
  classifyAndroidVerificationMessageSource,
  isExactVerificationNavigation,
  normalizeAndroidVerificationMessageSource,
} from './messageSource';
import { parseAndroidHumanVerificationEvent, safeAndroidVerificationFailureCode } from './pageMessages';
import {
  COMPUTE_RESULT_FUNCTION,
  type VerificationComputeResult,
  type VerificationPageEvent,
} from './pageProtocol';
import { createAndroidHumanVerificationDocument, type PageColours } from './verificationDocument';
import { parseAndroidHumanVerificationResult, readyNotice, tokenNotice } from './verificationGrant';
import { resolveAndroidCapEndpoint, type HumanVerificationRequest } from './verificationRequest';
import type { VerificationSolver } from './verificationSolver';

export interface AttemptView {
  status: 'loading' | 'ready' | 'error';
  /** The page's text; empty until the server has named its endpoint. */
  document: string;
  /** As the user reads it, 'HV-A04/compute-failed'. */
  errorCode: string;
}

export const NEW_ATTEMPT: AttemptView = { status: 'loading', document: '', errorCode: '' };

export interface AttemptPorts {
  /** Null when the gate's addresses make no sense. */
  request: HumanVerificationRequest | null;
  /** Names this attempt to the solver; no other attempt may have it. */
  sessionKey: string;
  /**
   * Null makes the page solve its puzzles by itself; a 'compute' message is then a failure.
   */
  solver: VerificationSolver | null;
  apiRequest: ApiRequest;
  clock: Clock;
  /** The page's own, unless the app is dark. */
  colours?: PageColours;
  /** Runs one line of script inside the page. */
  runInPage: (script: string) => void;
  onView: (view: AttemptView) => void;
  onNotice: (notice: string, sourceUrl: string) => void;
}

export type VerificationAttempt = ReturnType<typeof startVerificationAttempt>;

const PAGE_LOAD_MS = 15_000;
const MAX_PENDING_COMPUTATIONS = 2;

/**
 * One run of the verification page, from the server's configuration to the token. The first failure ends
 * it, as does `end`; whatever arrives afterwards is dropped.
 */
export function startVerificationAttempt(ports: AttemptPorts) {
  const { request, sessionKey, solver, apiRequest, clock, colours } = ports;
  let view = NEW_ATTEMPT;
  let ended = false;
  let pageReady = false;
  let verifying = false;
  // Puzzle ids must rise, so a repeated or older one is refused: after 2 the next may be 3 or 7,
  // but not 2.
  let lastRequestId = 0;
  let loadTimer: unknown;
  const pendingComputations = new Set<number>();
  const configurationRequest = new AbortController();

  // Merges the change into the last view, so a failure keeps the document that is already shown.
  // It does not look at ended, which is why callers must.
  function show(change: Partial<AttemptView>): void {
    view = { ...view, ...change };
    ports.onView(view);
  }

  // Sets the flag before it aborts and cancels, so whatever these calls set off already finds the
  // attempt ended. A second call does nothing, and the solver is cancelled once.
  function end(): void {
    if (ended) return;
    ended = true;
    configurationRequest.abort();
    clock.clearTimeout(loadTimer);
    solver?.cancel(sessionKey);
  }

  function fail(errorCode: string): void {
    if (ended) return;
    // Ending comes first, so a listener that reacts to the error view can no longer start anything
    // here.
    end();
    show({ status: 'error', errorCode });
  }

  async function openPage(page: HumanVerificationRequest): Promise<void> {
    try {
      const configuration = await apiRequest('/auth/human-verification/config?platform=android', {
        cache: 'no-store',
        signal: configurationRequest.signal,
      });
      // The attempt may have ended during the request; without this check the page would still be
      // shown and a new timer would be left running.
      if (ended) return;
      const cap = resolveAndroidCapEndpoint(configuration, page);
      if (!cap) {
        fail('HV-A02');
        return;
      }
      show({ document: createAndroidHumanVerificationDocument(page, cap, solver !== null, colours) });
      // The time limit covers the page alone and starts once its document is shown; the 'ready'
      // message clears it.
      loadTimer = clock.setTimeout(() => fail('HV-A03'), PAGE_LOAD_MS);
    } catch {
      // Also reached when the document can't be built. A request aborted by end lands here too,
      // where fail does nothing.
      fail('HV-A02');
    }
  }

  function receiveMessage({ data, url }: { data: string; url?: string }): void {
    if (ended) return;
    // No page can speak before its document is shown, so an early message counts as a failure.
    if (!request || !view.document) {
      fail('HV-A01');
      return;
    }
    const event = parseAndroidHumanVerificationEvent(data, request);
    if (!event) {
      fail('HV-A05');
      return;
    }
    const { baseUrl } = request;
    // A source that is the bare origin or the full address becomes baseUrl and passes. Anything
    // else stays as it was, fails the comparison and is named by its class in the code.
    if (!isExactVerificationNavigation(normalizeAndroidVerificationMessageSource(url, baseUrl), baseUrl)) {
      fail(`HV-A06/${classifyAndroidVerificationMessageSource(url, baseUrl)}`);
      return;
    }
    receive(event, request);
  }

  function receive(event: VerificationPageEvent, page: HumanVerificationRequest): void {
    switch (event.type) {
      case 'ready':
        pageReady = true;
        clock.clearTimeout(loadTimer);
        show({ status: 'ready' });
        ports.onNotice(readyNotice(page.purpose, page.nonce), page.baseUrl);
        break;
      case 'compute':
        void compute(event, page);
        break;
      case 'proof':
        void verify(event.ticket, page);
        break;
      case 'error':
        fail(`HV-A04/${safeAndroidVerificationFailureCode(event.code)}`);
    }
  }

  async function compute(
    { requestId, salt, target }: Extract<VerificationPageEvent, { type: 'compute' }>,
    { nonce }: HumanVerificationRequest,
  ): Promise<void> {
    // Counted before this puzzle is added, so with two open the third fails.
    const full = pendingComputations.size >= MAX_PENDING_COMPUTATIONS;
    if (!solver || !pageReady || full || requestId <= lastRequestId) {
      fail('HV-A05');
      return;
    }
    // Both are recorded before the await, because the next message may arrive while the phone is
    // still solving.
    lastRequestId = requestId;
    pendingComputations.add(requestId);
    const solution = await answerOf(() => solver.solve(sessionKey, requestId, salt, target));
    if (ended) return;
    // Zero is a valid solution. A solver that throws gives null, which ends here as well.
    if (!isSafeInteger(solution, 0)) {
      fail('HV-A04/compute-failed');
      return;
    }
    pendingComputations.delete(requestId);
    ports.runInPage(resultScript({ nonce, requestId, solution }));
  }

  async function verify(
    ticket: string,
    { purpose, nonce, baseUrl }: HumanVerificationRequest,
  ): Promise<void> {
    // A repeated proof is ignored rather than failed while the first is with the server.
    if (verifying) return;
    verifying = true;
    const reply = await answerOf(() =>
      apiRequest('/auth/human-verification/verify', {
        method: 'POST',
        body: JSON.stringify({ ticket, platform: 'android', purpose }),
        retryCount: 0,
      }),
    );
    // A token that arrives after the end must not reach the gate.
    if (ended) return;
    verifying = false;
    const grant = parseAndroidHumanVerificationResult(reply);
    if (grant) ports.onNotice(tokenNotice(grant, purpose, nonce), baseUrl);
    else fail('HV-A05');
  }

  // Without a request the failure is reported before this function returns, so onView must cope
  // with being called before the caller holds the attempt.
  if (request) void openPage(request);
  else fail('HV-A01');

  return {
    receiveMessage,
    loadFailed: () => fail('HV-A08'),
    /** Only the page itself counts; what its widget fails to load, the page reports if it matters. */
    httpFailed({ url, status }: { url: string; status: number }): void {
      if (request && status >= 400 && isExactVerificationNavigation(url, request.baseUrl)) fail('HV-A08');
    },
    processGone: () => fail('HV-A07'),
    allowsNavigation: (url: string) =>
      url === 'about:blank' || (request !== null && isExactVerificationNavigation(url, request.baseUrl)),
    end,
  };
}

/** Null for a failure, which here is as good as a wrong answer. */
async function answerOf(ask: () => Promise<unknown>): Promise<unknown> {
  try {
    return await ask();
  } catch {
    return null;
  }
}

function resultScript(result: VerificationComputeResult): string {
  const name = `window.${COMPUTE_RESULT_FUNCTION}`;
  // The page may lack the function, so its type is tested first and the script then does nothing
  // instead of throwing.
  return `typeof ${name}==='function'&&${name}(${JSON.stringify(result)});true;`;
}
