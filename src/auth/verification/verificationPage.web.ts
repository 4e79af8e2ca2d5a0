// Runs inside the verification web view, not in the app: scripts/buildVerification.ts turns this file into
// the text that the page document carries. It must run in Chromium 83.

import {
  COMPUTE_RESULT_FUNCTION,
  type PageFailureCode,
  type VerificationComputeResult,
} from './pageProtocol';
import type { VerificationPageConfig } from './verificationDocument';

/**
 * `solve()` starts the work, but the token is taken from the `solve` event on `widget`; the value
 * its promise resolves to goes unused here.
 */
interface WidgetClient {
  widget: EventTarget;
  solve(): Promise<unknown>;
}

/**
 * One solver call the widget is waiting on. Its two callbacks settle the promise handed to the
 * widget, and the timer bounds the wait.
 */
interface Computation {
  resolve(solution: number): void;
  reject(error: Error): void;
  timer: number;
}

/** What the page, its widget and the web view share on the window. */
interface PageWindow {
  ReactNativeWebView: { postMessage(text: string): void };
  Cap?: new (options: Record<string, string>) => WidgetClient;
  CAP_CUSTOM_FETCH: (input: unknown, init?: RequestInit) => Promise<Response>;
  CAP_CUSTOM_POW_SOLVER?: (salt: string, target: string) => Promise<number>;
  CAP_CUSTOM_WASM_URL: string;
  CAP_PAKO_URL: string;
  CAP_DISABLE_HAPTICS: boolean;
  CAP_DISABLE_WIDGET_REF: boolean;
  [COMPUTE_RESULT_FUNCTION]?: (result?: VerificationComputeResult) => void;
}

/** Filled in by the document. */
declare const ztvPageConfig: VerificationPageConfig;

const WIDGET_LOAD_MS = 8000;
const COMPUTATION_MS = 12_000;
/**
 * Matches the worker count of 2 in WIDGET_OPTIONS. A third call while two are open is rejected at
 * once.
 */
const MAX_PENDING_COMPUTATIONS = 2;
const MAX_COMPUTATIONS = 4096;

const WIDGET_OPTIONS = {
  'data-cap-worker-count': '2',
  'data-cap-disable-haptics': '',
  'data-cap-i18n-initial-state': '点击完成人机验证',
  'data-cap-i18n-verifying-label': '正在进行安全验证…',
  'data-cap-i18n-solved-label': '安全验证已完成',
  'data-cap-i18n-error-label': '验证失败，请重试',
  'data-cap-i18n-troubleshooting-label': '遇到问题？',
  'data-cap-i18n-wasm-disabled': '当前浏览器未启用必要的安全能力',
  'data-cap-i18n-verify-aria-label': '点击完成人机验证',
  'data-cap-i18n-verifying-aria-label': '正在进行安全验证，请稍候',
  'data-cap-i18n-verified-aria-label': '安全验证已完成',
  'data-cap-i18n-required-label': '请先完成人机验证',
  'data-cap-i18n-error-aria-label': '安全验证失败，请重试',
};

const config = ztvPageConfig;
const page = window as unknown as PageWindow;

let client: WidgetClient | null = null;
/**
 * `accepted` and `stopped` are both final: neither is ever set back, and each turns later events,
 * errors and solver answers into no-ops. `busy` rises when solving starts and falls only in
 * stop(), so it stays true after acceptance.
 */
let accepted = false;
let busy = false;
let initialized = false;
let started = false;
let stopped = false;
let bridgeUrlReady = false;

function show(button: string, progress: string): void {
  document.getElementById('ztv-start')!.textContent = button;
  showProgress(progress);
}

function showProgress(text: string): void {
  document.getElementById('ztv-progress')!.textContent = text;
}

/**
 * Compares the whole address, query and fragment included, at the moment of the call. Any later
 * change of location therefore silences post().
 */
const currentBridgeUrlIsExact = () => new URL(location.href).href === config.baseUrl;

/**
 * Answers false instead of throwing when the address has moved or the bridge call fails, so each
 * caller decides what that means. The payload is spread last and would override the identity
 * fields, so its keys must stay clear of channel, nonce, purpose and type.
 */
function post(type: string, payload: object = {}): boolean {
  if (!bridgeUrlReady || !currentBridgeUrlIsExact()) return false;
  const { channel, nonce, purpose } = config;
  try {
    page.ReactNativeWebView.postMessage(JSON.stringify({ channel, nonce, purpose, type, ...payload }));
    return true;
  } catch {
    return false;
  }
}

function stop(): void {
  stopped = true;
  busy = false;
  show('ZTV 安全验证暂不可用', '请返回应用后重新加载验证');
}

/**
 * The first failure wins. stop() raises `stopped` before the message goes out, so the errors that
 * follow one fault are not reported again. The page shows its stopped state even if the message
 * can't be sent.
 */
function fail(code: PageFailureCode): void {
  if (accepted || stopped) return;
  stop();
  post('error', { code });
}

/** The web view may open the document under another address; messages count only from the real one. */
function initializeBridgeUrl(): boolean {
  try {
    const url = new URL(config.baseUrl);
    const plain = url.protocol === 'https:' && !url.username && !url.password && !url.hash;
    // The configured address must already be in the parser's normal form: one lacking the slash
    // after its host is refused, because `href` adds it. The comparison in currentBridgeUrlIsExact
    // relies on this.
    if (!plain || url.origin !== config.origin || url.href !== config.baseUrl) return false;
    // Throws when the document was opened under another origin; the catch turns that into false.
    history.replaceState(null, '', config.baseUrl);
    return currentBridgeUrlIsExact();
  } catch {
    return false;
  }
}

/**
 * Lends the widget a solver that works by messages: each call posts `compute` with a fresh id and
 * parks its promise in `pending` until the web view calls the result function with the same id.
 * Ids only count up, so a late answer can't settle a newer call.
 */
function installNativeSolver(): void {
  let requested = 0;
  const pending = new Map<number, Computation>();
  // Removing the entry together with its timer is what lets each computation settle only once.
  const take = (requestId: number) => {
    const computation = pending.get(requestId);
    pending.delete(requestId);
    clearTimeout(computation?.timer);
    return computation;
  };
  // One failed computation ends the whole page. Another one still open is then settled by its own
  // timer, since results are ignored once the page has stopped.
  const giveUp = (requestId: number) => {
    take(requestId)?.reject(new Error('compute-failed'));
    fail('compute-failed');
  };

  page[COMPUTE_RESULT_FUNCTION] = (result) => {
    if (!result || result.nonce !== config.nonce || stopped || accepted) return;
    const { requestId, solution } = result;
    // An unknown id is a duplicate or an answer after the time limit, and is ignored rather than
    // treated as a failure.
    if (!pending.has(requestId)) return;
    // Zero is a valid solution; -1, 1.5 or a missing number gives up.
    if (Number.isSafeInteger(solution) && solution >= 0) take(requestId)?.resolve(solution);
    else giveUp(requestId);
  };

  page.CAP_CUSTOM_POW_SOLVER = (salt, target) =>
    new Promise((resolve, reject) => {
      // A refusal here rejects just this call, without itself stopping the page. `requested`
      // counts only admitted calls, so ids run from 1 to 4096.
      if (stopped || accepted || requested >= MAX_COMPUTATIONS || pending.size >= MAX_PENDING_COMPUTATIONS) {
        reject(new Error('compute-failed'));
        return;
      }
      const requestId = ++requested;
      const timer = window.setTimeout(() => giveUp(requestId), COMPUTATION_MS);
      // The entry must exist before the message is posted: if posting fails, giveUp finds it
      // there, clears the timer and rejects the promise.
      pending.set(requestId, { resolve, reject, timer });
      if (!post('compute', { requestId, salt, target })) giveUp(requestId);
    });
}

/** The widget's only way to the network: its two endpoints, each with exactly its own kind of request. */
async function restrictedFetch(input: unknown, init: RequestInit = {}): Promise<Response> {
  if (typeof input !== 'string') throw new Error('request-shape-invalid');
  // The short form and the full address are both accepted, and both lead to the same configured
  // endpoint. A missing method counts as a mismatch, as fetch would default to GET.
  const action = (['challenge', 'redeem'] as const).find(
    (name) => input === `/${name}` || input === config.endpoint + name,
  );
  if (!action || init.method?.toUpperCase() !== 'POST') throw new Error('request-target-invalid');

  // Headers lowercases names and merges repeats, so once the check below has passed there is at
  // most one entry.
  const headers = [...new Headers(init.headers)];
  if (headers.some(([name]) => name !== 'content-type')) throw new Error('request-headers-invalid');
  const contentType = headers[0]?.[1];
  const { body, signal } = init;
  // A challenge must carry no body at all; even an empty string is refused, as it is not null. A
  // redeem needs the exact content type, without a charset, and a string of 2 to 262,144 UTF-16
  // units.
  if (action === 'challenge') {
    if (contentType !== undefined || body != null) throw new Error('challenge-body-invalid');
  } else if (
    contentType !== 'application/json' ||
    typeof body !== 'string' ||
    body.length < 2 ||
    body.length > 262_144
  ) {
    throw new Error('redeem-body-invalid');
  }

  const url = config.endpoint + action;
  // The request is built afresh: only the body and the abort signal come from the widget, so any
  // other option it passes has no effect.
  const response = await fetch(url, {
    method: 'POST',
    ...(action === 'redeem' && { headers: { 'content-type': 'application/json' }, body }),
    cache: 'no-store',
    credentials: 'omit',
    redirect: 'error',
    referrerPolicy: 'origin',
    mode: 'same-origin',
    signal,
  });
  if (response.redirected || response.url !== url) {
    await response.body?.cancel();
    throw new Error('response-redirected');
  }
  return response;
}

function installRestrictedFetch(): void {
  // Everything set here must be on the window before loadWidget runs the widget's script.
  if (config.nativeCompute) installNativeSolver();
  page.CAP_CUSTOM_FETCH = restrictedFetch;
  page.CAP_CUSTOM_WASM_URL = `${config.assetRoot}cap_wasm_bg.wasm`;
  page.CAP_PAKO_URL = `${config.assetRoot}pako_inflate.min.js`;
  page.CAP_DISABLE_HAPTICS = true;
  page.CAP_DISABLE_WIDGET_REF = true;
}

function loadWidget(): void {
  const script = document.createElement('script');
  // The newline in the text below keeps the dispatch call out of a line comment that might end the
  // bundled source.
  script.nonce = config.nonce;
  // An inline script raises no "load" event of its own.
  script.text = `${config.bundledWidgetSource}\ndocument.currentScript.dispatchEvent(new Event('load'));`;
  const timer = setTimeout(() => fail('sdk-load-timeout'), WIDGET_LOAD_MS);
  // Both listeners must be attached before the append: the inline script runs during it and
  // dispatches `load` synchronously, so initialize() runs inside append(). If the source throws,
  // `load` never comes and the window's error listener ends the page instead.
  script.addEventListener('load', () => {
    clearTimeout(timer);
    initialize();
  });
  script.addEventListener('error', () => {
    clearTimeout(timer);
    fail('sdk-load-failed');
  });
  document.head.append(script);
}

function initialize(): void {
  if (initialized || stopped) return;
  initialized = true;
  if (!page.Cap) {
    fail('sdk-unavailable');
    return;
  }
  try {
    client = new page.Cap({ apiEndpoint: config.endpoint, ...WIDGET_OPTIONS });
  } catch {
    fail('client-initialization-failed');
    return;
  }
  const { widget } = client;
  const detail = (event: Event) =>
    (event as CustomEvent<{ progress?: unknown; token?: unknown } | null>).detail;
  // A missing or non-numeric progress becomes NaN, for which progressText gives the text without a
  // number.
  widget.addEventListener('progress', (event) => {
    if (!accepted && !stopped) showProgress(progressText(Number(detail(event)?.progress)));
  });
  widget.addEventListener('reset', () => fail('challenge-failed'));
  widget.addEventListener('error', () => fail('challenge-failed'));
  widget.addEventListener('solve', (event) => handOver(detail(event)?.token));

  // Listeners come first, then `ready`, then solving, so no widget event is missed and the app
  // hears `ready` before any `compute` or `proof`.
  if (post('ready')) startVerification();
  else fail('bridge-url-invalid');
}

/**
 * 0 gives the plain text, 0.4 gives 0%, 99.6 gives 100%, and 130 is capped at 100%.
 */
function progressText(percentage: number): string {
  return Number.isFinite(percentage) && percentage > 0
    ? `正在验证 ${Math.min(100, Math.round(percentage))}%`
    : '正在进行安全验证…';
}

function handOver(proof: unknown): void {
  if (!busy || accepted || stopped) return;
  if (!validProof(proof)) {
    fail('proof-invalid');
  } else if (!post('proof', { ticket: proof })) {
    fail('bridge-url-invalid');
  } else {
    // Set only after the proof was posted. From here on a widget reset or a stray error can't turn
    // the result into a failure.
    accepted = true;
    show('正在确认验证结果…', '正在完成验证，请稍候');
  }
}

/**
 * Surrounding blanks are refused, not trimmed, so the proof is posted exactly as the widget gave
 * it.
 */
function validProof(proof: unknown): proof is string {
  return (
    typeof proof === 'string' &&
    proof.length >= 16 &&
    proof.length <= 4096 &&
    proof === proof.trim() &&
    // eslint-disable-next-line no-control-regex
    !/[\u0000-\u001f\u007f]/.test(proof)
  );
}

function startVerification(): void {
  if (!client || busy || accepted || started || stopped) return;
  if (!currentBridgeUrlIsExact()) {
    fail('bridge-url-invalid');
    return;
  }
  // Never cleared, so a page makes one attempt; another needs a newly loaded document.
  started = true;
  busy = true;
  show('正在进行 ZTV 安全验证…', '请稍候');
  try {
    // A rejected promise and a synchronous throw need separate handling, and both end as
    // `solve-failed`.
    client.solve().catch(() => fail('solve-failed'));
  } catch {
    fail('solve-failed');
  }
}

// Must come first, because post() refuses every message until this is true.
bridgeUrlReady = initializeBridgeUrl();
if (bridgeUrlReady) {
  // Registered before the widget loads, so that uncaught errors in its script end the page too.
  window.addEventListener('error', () => fail('runtime-error'));
  window.addEventListener('unhandledrejection', () => fail('promise-rejection'));
  try {
    installRestrictedFetch();
    loadWidget();
  } catch {
    fail('runtime-initialization-failed');
  }
} else {
  // Without a confirmed address no message may leave, so the page only shows its stopped state.
  stop();
}
