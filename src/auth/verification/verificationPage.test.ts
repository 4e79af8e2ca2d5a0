/*
 * Loads the generated verification page into jsdom and checks what it posts, shows and fetches.
 * The open helper replaces the app's channel, the timers, fetch and the widget before the page's
 * script runs, and returns handles to play each of them. The tests follow the path to a proof,
 * then every failure code, the solving through the app, and the requests the widget may make. The
 * last one checks the finished document with the real widget source in it.
 */
import { type DOMWindow, JSDOM } from 'jsdom';
import { expect, test } from 'vitest';

import type { VerificationComputeResult } from './pageProtocol';
import { createAndroidHumanVerificationDocument, verificationPageDocument } from './verificationDocument';
import { resolveAndroidHumanVerificationRequest } from './verificationRequest';

const ORIGIN = 'https://www.zentrova.example';
const NONCE = '0123456789abcdef0123456789abcdef';
const baseUrl = `${ORIGIN}/security-verification?platform=android&purpose=sms_login&nonce=${NONCE}`;
const endpoint = `${ORIGIN}/captcha/0123456789/`;
const PROOF = 'a-proof-of-16-chars';

/**
 * Stands for a sound configuration that tests change field by field. Its widget source just
 * publishes the fake class which open puts on the window.
 */
const config = {
  channel: 'ztv-android-human-verification',
  nonce: NONCE,
  purpose: 'sms_login',
  baseUrl,
  origin: ORIGIN,
  endpoint,
  siteKey: '0123456789',
  nativeCompute: false,
  assetRoot: `${ORIGIN}/cap-assets/`,
  integrity: '',
  bundledWidgetSha256: '',
  bundledWidgetSource: 'window.Cap = FakeCap;',
};

interface PageGlobals {
  CAP_CUSTOM_FETCH: (input: unknown, init?: object) => Promise<unknown>;
  CAP_CUSTOM_POW_SOLVER: (salt: string, target: string) => Promise<number>;
  __ztvResolveComputation: (result?: Partial<VerificationComputeResult>) => void;
}

/** The real page in a browser without a screen, its widget played by the test. */
function open(
  change: Partial<typeof config> = {},
  { url = ORIGIN, prepare }: { url?: string; prepare?: (window: DOMWindow) => void } = {},
) {
  const posted: Record<string, unknown>[] = [];
  // Timers never run by themselves here; a test picks them by their delay through expire.
  const timers = new Map<number, { ms: number; run: () => void }>();
  let lastTimer = 0;
  const fetched: unknown[][] = [];
  const widget = new EventTarget();
  let giveUp!: (error: Error) => void;
  // Stays pending unless giveUp rejects it, so the page learns of success through the widget's
  // 'solve' event alone.
  const solving = new Promise((_, reject) => (giveUp = reject));
  // Inline scripts run while jsdom parses the text, so the page has already started when the
  // constructor returns.
  const { window } = new JSDOM(verificationPageDocument({ ...config, ...change }), {
    url,
    runScripts: 'dangerously',
    // Runs before any script of the page, which is the one moment to put the replacements in
    // place.
    beforeParse(page) {
      Object.assign(page, {
        Headers,
        ReactNativeWebView: { postMessage: (text: string) => posted.push(JSON.parse(text)) },
        // Map.set returns the map, which is truthy, so the expression yields the new timer's
        // number as the real setTimeout would.
        setTimeout: (run: () => void, ms: number) => timers.set(++lastTimer, { ms, run }) && lastTimer,
        clearTimeout: (timer: number) => timers.delete(timer),
        fetch: async (...request: [string]) => {
          fetched.push(request);
          return { url: request[0], redirected: false };
        },
        FakeCap: class {
          /**
           * The name on the right is the outer constant, so every instance shares the target on
           * which raise dispatches.
           */
          widget = widget;
          solve = () => solving;
        },
      });
      // Comes last, so a test can break what was just put in place.
      prepare?.(page);
    },
  });
  return {
    window,
    page: window as unknown as PageGlobals,
    // A failure is listed by its code and any other message by its type, as in 'ready', 'compute',
    // 'compute-failed'.
    types: () => posted.map(({ type, code }) => code ?? type),
    posted,
    fetched,
    giveUp,
    raise: (type: string, detail?: object) => widget.dispatchEvent(new CustomEvent(type, { detail })),
    // Runs all timers with exactly this delay and leaves them in the map.
    expire: (ms: number) => timers.forEach((timer) => timer.ms === ms && timer.run()),
    text: () =>
      [...window.document.querySelectorAll('#ztv-start, #ztv-progress')].map((it) => it.textContent),
  };
}

test('from the ready page to the proof, each step once', () => {
  const { raise, posted, text } = open();
  expect(text()).toEqual(['正在进行 ZTV 安全验证…', '请稍候']);
  raise('progress', { progress: 0 });
  expect(text()[1]).toBe('正在进行安全验证…');
  // Progress is shown as a whole number, so 41.6 reads as 42%.
  raise('progress', { progress: 41.6 });
  expect(text()[1]).toBe('正在验证 42%');
  raise('solve', { token: PROOF });
  expect(text()).toEqual(['正在确认验证结果…', '正在完成验证，请稍候']);
  // Once a proof is posted nothing may follow it: neither a second proof nor an error from the
  // widget changes the messages.
  for (const late of ['solve', 'reset', 'error', 'progress']) raise(late, { token: PROOF });
  const common = { channel: config.channel, nonce: NONCE, purpose: 'sms_login' };
  expect(posted).toEqual([
    { ...common, type: 'ready' },
    { ...common, type: 'proof', ticket: PROOF },
  ]);
});

type Opened = ReturnType<typeof open>;
/**
 * Each row opens a page that fails, either during the load through its source or prepare, or
 * afterwards through an event. The rows are functions, so every page is made within its own test.
 */
const failures: [code: string, make: () => Opened][] = [
  ['sdk-unavailable', () => open({ bundledWidgetSource: '' })],
  ['client-initialization-failed', () => open({ bundledWidgetSource: 'window.Cap = () => {};' })],
  ['challenge-failed', () => after(open(), ({ raise }) => raise('error'))],
  ['challenge-failed', () => after(open(), ({ raise }) => raise('reset'))],
  ['proof-invalid', () => after(open(), ({ raise }) => raise('solve', { token: 'short' }))],
  ['solve-failed', () => after(open(), ({ giveUp }) => giveUp(new Error()))],
  ['runtime-error', () => after(open(), ({ window }) => window.dispatchEvent(new window.Event('error')))],
  ['promise-rejection', () => after(open(), ({ window }) => reject(window))],
  ['sdk-load-failed', () => open({ bundledWidgetSource: onScript("dispatchEvent(new Event('error'))") })],
  [
    'sdk-load-timeout',
    () => {
      // The listener catches 'load' on the script element and stops it there, so the page never
      // hears that its widget has loaded. The timer of 8000 ms then has to report it.
      const silent = onScript("addEventListener('load', (event) => event.stopImmediatePropagation(), true)");
      return after(open({ bundledWidgetSource: silent }), ({ expire }) => expire(8000));
    },
  ],
  [
    'runtime-initialization-failed',
    () => open({}, { prepare: (page) => Object.defineProperty(page, 'CAP_PAKO_URL', { set: fail }) }),
  ],
  ['bridge-url-invalid', () => open({}, { prepare: breakChannelOnce })],
];

function after(page: Opened, act: (page: Opened) => void): Opened {
  act(page);
  return page;
}
function fail(): never {
  throw new Error('Not here.');
}
/**
 * While the widget's source runs, document.currentScript is its own script element, so the call
 * plays that element's events.
 */
const onScript = (call: string) => `document.currentScript.${call};`;
const reject = (window: DOMWindow) => window.dispatchEvent(new window.Event('unhandledrejection'));

/**
 * Makes only the first post throw and then restores the channel. Without the restoring, the page
 * could not report the failure that the test looks for.
 */
function breakChannelOnce(page: DOMWindow): void {
  const channel = page.ReactNativeWebView as { postMessage: (text: string) => void };
  const { postMessage } = channel;
  channel.postMessage = () => {
    channel.postMessage = postMessage;
    fail();
  };
}

test.each(failures)('%s stops the page and is told once', async (code, make) => {
  const { window, types, text } = make();
  // A rejected solve promise reaches the page's handler in later microtasks, so two turns are
  // given before the messages are read.
  await Promise.resolve();
  await Promise.resolve();
  // A further error on a page that has already failed must add no second code.
  window.dispatchEvent(new window.Event('error'));
  expect(types().filter((type) => type !== 'ready')).toEqual([code]);
  expect(text()).toEqual(['ZTV 安全验证暂不可用', '请返回应用后重新加载验证']);
});

// The page is opened under a foreign address while its config names the origin. It shows the
// failure to the user but posts nothing, not even an error code.
test('a page that can not have its address says nothing at all', () => {
  const { posted, text } = open({}, { url: 'https://elsewhere.example/' });
  expect(posted).toEqual([]);
  expect(text()[0]).toBe('ZTV 安全验证暂不可用');
});

test("the app's solver answers two puzzles at a time", async () => {
  const { page, posted } = open({ nativeCompute: true });
  const [first, second] = [page.CAP_CUSTOM_POW_SOLVER('a', '0'), page.CAP_CUSTOM_POW_SOLVER('b', '1')];
  // Both places are taken by puzzles that have no answer yet, so this one is rejected at once and
  // posts no message.
  await expect(page.CAP_CUSTOM_POW_SOLVER('c', '2')).rejects.toThrow('compute-failed');
  expect(posted.slice(1)).toMatchObject([
    { type: 'compute', requestId: 1, salt: 'a', target: '0' },
    { type: 'compute', requestId: 2, salt: 'b', target: '1' },
  ]);
  // The first three answers must be ignored: one is empty, one has another nonce and one names a
  // puzzle that was never asked. Their solution of -1 would fail the page if they counted.
  page.__ztvResolveComputation();
  page.__ztvResolveComputation({ nonce: 'another', requestId: 1, solution: -1 });
  page.__ztvResolveComputation({ nonce: NONCE, requestId: 3, solution: -1 });
  // Answers come in reverse order and are matched by requestId, so the first promise gets 17 and
  // the second 0, which is a valid solution.
  page.__ztvResolveComputation({ nonce: NONCE, requestId: 2, solution: 0 });
  page.__ztvResolveComputation({ nonce: NONCE, requestId: 1, solution: 17 });
  expect(await Promise.all([first, second])).toEqual([17, 0]);
});

test('a page asks for 4096 solutions at most', async () => {
  const { page } = open({ nativeCompute: true });
  for (let requestId = 1; requestId <= 4096; requestId++) {
    const solution = page.CAP_CUSTOM_POW_SOLVER('a', '0');
    page.__ztvResolveComputation({ nonce: NONCE, requestId, solution: 1 });
    // Waiting for each solution keeps a single puzzle open, so the limit on open puzzles can't be
    // what stops the loop.
    await solution;
  }
  // The next id would be 4097, which the app's parser would refuse as well.
  await expect(page.CAP_CUSTOM_POW_SOLVER('a', '0')).rejects.toThrow('compute-failed');
});

test.each([
  ['a negative solution', (page: Opened) => answer(page, -1)],
  ['half a solution', (page: Opened) => answer(page, 1.5)],
  ['no solution in time', (page: Opened) => page.expire(12_000)],
])('%s fails the page', async (_, act) => {
  const page = open({ nativeCompute: true });
  // The promise is kept and awaited only after the act, as the answer or the timeout has to come
  // while the puzzle is open.
  const solution = page.page.CAP_CUSTOM_POW_SOLVER('a', '0');
  act(page);
  await expect(solution).rejects.toThrow('compute-failed');
  expect(page.types()).toEqual(['ready', 'compute', 'compute-failed']);
});

/**
 * The first puzzle of a page has the requestId 1, so this answers the only one that is open.
 */
function answer({ page }: Opened, solution: number): void {
  page.__ztvResolveComputation({ nonce: NONCE, requestId: 1, solution });
}

test('the widget reaches its two endpoints, with their own kind of request', async () => {
  const { page, fetched } = open();
  const json = { 'Content-Type': 'application/json' };
  // The method is given in lower case and must still be sent as POST. The next call uses a bare
  // path, which the page completes to the full endpoint.
  await page.CAP_CUSTOM_FETCH(`${endpoint}challenge`, { method: 'post' });
  await page.CAP_CUSTOM_FETCH('/redeem', { method: 'POST', headers: json, body: '{}' });
  // The page sets these options itself, though the widget passed none of them but the method.
  // Header names come out in lower case.
  const kept = {
    method: 'POST',
    cache: 'no-store',
    credentials: 'omit',
    redirect: 'error',
    referrerPolicy: 'origin',
    mode: 'same-origin',
  };
  expect(fetched).toEqual([
    [`${endpoint}challenge`, kept],
    [`${endpoint}redeem`, { ...kept, headers: { 'content-type': 'application/json' }, body: '{}' }],
  ]);

  // Each row differs from an allowed request in one respect and names the reason expected. A
  // challenge may have neither body nor JSON header, while a redeem needs both.
  const refused: [unknown, object | undefined, string][] = [
    [new URL(`${endpoint}challenge`), { method: 'POST' }, 'request-shape-invalid'],
    [`${endpoint}other`, { method: 'POST' }, 'request-target-invalid'],
    [`${endpoint}challenge`, undefined, 'request-target-invalid'],
    ['/challenge', { method: 'POST', headers: { 'x-more': '1' } }, 'request-headers-invalid'],
    ['/challenge', { method: 'POST', headers: json }, 'challenge-body-invalid'],
    ['/challenge', { method: 'POST', body: '{}' }, 'challenge-body-invalid'],
    ['/redeem', { method: 'POST', body: '{}' }, 'redeem-body-invalid'],
    ['/redeem', { method: 'POST', headers: json, body: '{' }, 'redeem-body-invalid'],
    ['/redeem', { method: 'POST', headers: json, body: 'x'.repeat(262_145) }, 'redeem-body-invalid'],
  ];
  for (const [input, init, message] of refused) {
    // The second argument of expect names the row when it fails, since all rows share one test.
    await expect(page.CAP_CUSTOM_FETCH(input, init), message).rejects.toThrow(message);
  }
  // Still the two allowed requests from above, so the refused ones were stopped before fetch.
  expect(fetched).toHaveLength(2);
});

test('an answer from another address is dropped', async () => {
  const { page, window } = open();
  // The answer says it was not redirected but has another address, so the address itself must be
  // compared with the one requested.
  window.fetch = (async () => ({ url: `${ORIGIN}/else`, redirected: false })) as never;
  await expect(page.CAP_CUSTOM_FETCH('/challenge', { method: 'POST' })).rejects.toThrow(
    'response-redirected',
  );
});

test('the document holds the widget without being cut short by it, for a sound endpoint only', () => {
  const request = resolveAndroidHumanVerificationRequest(baseUrl, ORIGIN)!;
  const html = createAndroidHumanVerificationDocument(request, { endpoint, siteKey: '0123456789' });
  // Without runScripts jsdom only parses, so the real widget is read here but does not run.
  const { document } = new JSDOM(html).window;
  // More than one script, or a text cut short, would mean that the widget's source had broken out
  // of its element.
  expect(document.scripts).toHaveLength(1);
  expect(document.scripts[0]!.text).toContain('cap-widget 0.1.56\\nCopyright 2025 Tiago');
  expect(document.querySelector('meta[http-equiv]')!.getAttribute('content')).toBe(
    `default-src 'none'; base-uri 'none'; object-src 'none'; frame-src 'none'; form-action 'none'; ` +
      `script-src 'nonce-${NONCE}' 'unsafe-eval' ${ORIGIN}; style-src 'unsafe-inline'; img-src data:; ` +
      `connect-src ${ORIGIN}; worker-src blob:; child-src blob:`,
  );
  // The source holds a closing tag, an ampersand and a line separator. The page still posts
  // 'ready', which shows that its script survived whole.
  const closing = { bundledWidgetSource: 'window.Cap = FakeCap; "</script><p>&\u2028"' };
  expect(open(closing).types()).toEqual(['ready']);
  // A single '?' after the endpoint is enough for the builder to throw.
  expect(() =>
    createAndroidHumanVerificationDocument(request, { endpoint: `${endpoint}?`, siteKey: '0123456789' }),
  ).toThrow('ZTV_ANDROID_VERIFICATION_CONFIG_INVALID');
});
