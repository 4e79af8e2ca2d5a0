/*
 * Drives a whole verification attempt against a sandbox server, with the page and the phone's
 * solver played by hand. The start helper records views, notices and scripts, and keeps every
 * puzzle open until a test resolves or rejects it. One test walks the successful path; the tables
 * and tests after it provoke each error code and check what an attempt ignores. Time is faked, so
 * waiting has to be done by advancing the timers or through vi.waitFor.
 */
import { beforeEach, expect, test, vi } from 'vitest';

import { apiRequest } from '../../core/api';
import { connectSandbox } from '../../core/testing/sandbox';
import { systemClock } from '../../platform/clock';
import type { PageFailureCode } from './pageProtocol';
import { startVerificationAttempt, type AttemptView } from './verificationAttempt';
import { resolveAndroidHumanVerificationRequest } from './verificationRequest';

const ORIGIN = 'https://www.zentrova.example';
const NONCE = '0123456789abcdef0123456789abcdef';
const ADDRESS = `${ORIGIN}/security-verification?platform=android&purpose=sms_login&nonce=${NONCE}`;
const CONFIG = 'GET /auth/human-verification/config';
const VERIFY = 'POST /auth/human-verification/verify';

let sandbox: ReturnType<typeof connectSandbox>;
beforeEach(() => {
  sandbox = connectSandbox();
  vi.useFakeTimers();
  // Vitest runs a function returned from beforeEach after the test, which gives the next one real
  // timers to start from.
  return () => vi.useRealTimers();
});

function start({ solver = true, address = ADDRESS } = {}) {
  const views: AttemptView[] = [];
  const notices: Record<string, unknown>[] = [];
  const scripts: string[] = [];
  // Holds the two ends of each solver promise in the order of the calls, so a test can answer the
  // second puzzle before the first.
  const solving: { resolve: (value: unknown) => void; reject: (error: Error) => void }[] = [];
  const phone = {
    solve: vi.fn(() => new Promise<unknown>((resolve, reject) => solving.push({ resolve, reject }))),
    cancel: vi.fn(),
  };
  const attempt = startVerificationAttempt({
    request: resolveAndroidHumanVerificationRequest(address, ORIGIN),
    sessionKey: `${NONCE}:0`,
    solver: solver ? phone : null,
    apiRequest,
    clock: systemClock,
    runInPage: (script) => scripts.push(script),
    onView: (view) => views.push(view),
    // Parses the notice and adds the address it was sent under, so that both can be compared in
    // one object.
    onNotice: (notice, source) => notices.push({ ...JSON.parse(notice), source }),
  });
  // The common fields come first in the spread, so a message may override them. Passing '' as the
  // url gives a message without a source, while leaving it out means the page's own address.
  const send = (message: object, url: string | undefined = ADDRESS) => {
    const common = { channel: 'ztv-android-human-verification', nonce: NONCE, purpose: 'sms_login' };
    attempt.receiveMessage({ data: JSON.stringify({ ...common, ...message }), url });
  };
  return {
    attempt,
    phone,
    solving,
    scripts,
    notices,
    send,
    compute: (requestId: number) => send({ type: 'compute', requestId, salt: 'a', target: '0' }),
    view: () => views.at(-1),
    error: () => views.at(-1)?.errorCode,
    /** Until the server has answered and the page is open. */
    async opened() {
      // Nothing is shown while the configuration is on its way, so the first view means that the
      // document is there or that the attempt has failed.
      await vi.waitFor(() => expect(views).not.toHaveLength(0));
      return this;
    },
  };
}

/**
 * Advancing by nothing fires no later timer but lets waiting promise callbacks run.
 */
const settled = () => vi.advanceTimersByTimeAsync(0);

test('from the configuration to the token', async () => {
  // With no challenges to solve, the empty list of solutions below is enough to redeem a real
  // ticket.
  sandbox.world.verification.work.challengeCount = 0;
  const { verification } = sandbox.world;
  const { token } = await verification.createChallenge();
  const { token: ticket } = await verification.redeem({ token: token!, solutions: [] });

  const page = await start().opened();
  expect(page.view()!.document).toContain('"nativeCompute":true');
  expect(page.view()!.status).toBe('loading');
  page.send({ type: 'ready' });
  expect(page.view()!.status).toBe('ready');
  page.compute(1);
  page.compute(2);
  expect(page.phone.solve.mock.calls).toEqual([
    [`${NONCE}:0`, 1, 'a', '0'],
    [`${NONCE}:0`, 2, 'a', '0'],
  ]);
  // Only puzzle 2 is answered, so exactly one script may run and it must carry requestId 2,
  // although puzzle 1 was asked first.
  page.solving[1]!.resolve(7);
  await settled();
  expect(page.scripts).toEqual([
    `typeof window.__ztvResolveComputation==='function'&&window.__ztvResolveComputation(` +
      `{"nonce":"${NONCE}","requestId":2,"solution":7});true;`,
  ]);
  // Puzzle 1 is still open and 2 is done, so this one brings the count back to two and is
  // accepted.
  page.compute(3);
  page.send({ type: 'proof', ticket });
  // The second proof arrives while the first is being checked and is dropped without an error; the
  // single VERIFY request below proves it.
  page.send({ type: 'proof', ticket });
  await vi.waitFor(() => expect(page.notices).toHaveLength(2));
  const common = { purpose: 'sms_login', nonce: NONCE, source: ADDRESS };
  expect(page.notices).toEqual([
    { type: 'ztv-security-verification-ready', ...common },
    { verificationToken: expect.any(String), expiresInSeconds: 300, ...common },
  ]);
  expect(verification.spend(page.notices[1]!.verificationToken, 'sms_login')).toBe(true);
  expect(sandbox.sent(VERIFY)).toHaveLength(1);
  expect(page.error()).toBe('');
});

type Page = Awaited<ReturnType<ReturnType<typeof start>['opened']>>;
const ready = { type: 'ready' };
/**
 * Each row does one thing to an opened page and names the code that must follow. Codes with a part
 * after the slash carry a detail: the page's failure code for HV-A04, the class of the message's
 * source for HV-A06.
 */
const failures: [code: string, what: string, act: (page: Page) => unknown][] = [
  ['HV-A03', 'a page that stays silent', () => vi.advanceTimersByTimeAsync(15_000)],
  ['HV-A04/sdk-load-timeout', "the page's own failure", (page) => fail(page, 'sdk-load-timeout')],
  ['HV-A04/unknown', 'a failure without a name', (page) => fail(page, 'else')],
  ['HV-A05', 'a forged message', ({ send }) => send({ type: 'ready', extra: 1 })],
  ['HV-A05', 'a puzzle before the page is ready', ({ compute }) => compute(1)],
  ['HV-A05', 'a third puzzle at once', (page) => puzzles(page, 1, 2, 3)],
  ['HV-A05', 'a puzzle out of turn', (page) => puzzles(page, 2, 2)],
  [
    'HV-A05',
    'a proof that the server refuses',
    ({ send }) => send({ type: 'proof', ticket: 'x'.repeat(16) }),
  ],
  ['HV-A06/legacy-blank', 'a message from nowhere', ({ send }) => send(ready, 'about:blank')],
  ['HV-A06/missing', 'a message without a source', ({ send }) => send(ready, '')],
  ['HV-A06/legacy-other', 'a message from elsewhere', ({ send }) => send(ready, 'https://elsewhere.example')],
  ['HV-A06/legacy-other', 'another port', ({ send }) => send(ready, `${ORIGIN}:8443`)],
  ['HV-A06/legacy-other', 'another page of the site', ({ send }) => send(ready, `${ORIGIN}/else`)],
  ['HV-A07', 'a page whose process has ended', ({ attempt }) => attempt.processGone()],
  ['HV-A08', 'a page that can not load', ({ attempt }) => attempt.loadFailed()],
  ['HV-A08', 'a page that is refused', ({ attempt }) => attempt.httpFailed({ url: ADDRESS, status: 404 })],
];

const fail = ({ send }: Page, code: PageFailureCode | 'else') => send({ type: 'error', code });
/**
 * Sends 'ready' first, since a puzzle before it is a failure of its own. With the ids 1, 2, 3 the
 * third exceeds the two open places; with 2, 2 the second is not greater than the last.
 */
function puzzles({ send, compute }: Page, ...ids: number[]): void {
  send(ready);
  ids.forEach(compute);
}

test.each(failures)('%s: %s', async (code, _, act) => {
  const page = await start().opened();
  await act(page);
  await vi.waitFor(() => expect(page.error()).toBe(code));
  expect(page.view()!.status).toBe('error');
  // One cancel for the session, however many failures follow.
  expect(page.phone.cancel.mock.calls).toEqual([[`${NONCE}:0`]]);
  // A message that would normally make the page ready must not bring a failed attempt back.
  page.send(ready);
  expect(page.view()!.status).toBe('error');
});

test('HV-A01: addresses that make no sense', () => {
  // The request resolves to null, so the attempt fails while it is being started and there is
  // nothing to wait for.
  expect(start({ address: ADDRESS.replace('sms_login', 'else') }).error()).toBe('HV-A01');
});

test.each([
  ['no verification at all', [{ change: 'required', to: false }]],
  ['a foreign endpoint', [{ change: 'capApiEndpoint', to: 'https://elsewhere.example/captcha/0123456789/' }]],
  ['no answer, twice', [{ lost: 'before' }, { lost: 'before' }]],
] as const)('HV-A02: the server has %s', async (_, faults) => {
  // The faults must be queued before the start, which asks for the configuration at once.
  for (const fault of faults) sandbox.faults.once(CONFIG, fault);
  const page = start();
  await vi.advanceTimersByTimeAsync(1000);
  await vi.waitFor(() => expect(page.error()).toBe('HV-A02'));
});

// Zero is the lowest solution allowed and it must be a whole number, so -1, 1.5 and the string '7'
// fail. A rejected promise is turned into null and fails the same check.
test.each([-1, 1.5, '7', new Error('gone')])('HV-A04: the phone solves with %s', async (solution) => {
  const page = await start().opened();
  puzzles(page, 1);
  if (solution instanceof Error) page.solving[0]!.reject(solution);
  else page.solving[0]!.resolve(solution);
  await settled();
  expect(page.error()).toBe('HV-A04/compute-failed');
  expect(page.scripts).toEqual([]);
});

test("without the phone's solver the page solves by itself", async () => {
  const page = await start({ solver: false }).opened();
  expect(page.view()!.document).toContain('"nativeCompute":false');
  // A bare origin as the source stands for the page's full address.
  page.send(ready, `${ORIGIN}/`);
  expect(page.view()!.status).toBe('ready');
  page.compute(1);
  expect(page.error()).toBe('HV-A05');
});

test("only the page's own address counts, for errors and for navigation", async () => {
  const { attempt, error } = await start().opened();
  // A missing asset has another address than the page, and 304 is below 400, so neither ends the
  // attempt.
  attempt.httpFailed({ url: `${ORIGIN}/cap-assets/cap_wasm_bg.wasm`, status: 404 });
  attempt.httpFailed({ url: ADDRESS, status: 304 });
  expect(error()).toBe('');
  // Even a fragment makes an address differ from the page's, so only the exact address and
  // about:blank remain.
  const addresses = [ADDRESS, 'about:blank', `${ADDRESS}#a`, ORIGIN, 'intent://x', 'https://trycap.dev/'];
  expect(addresses.filter(attempt.allowsNavigation)).toEqual([ADDRESS, 'about:blank']);
});

test('an attempt that was ended reports nothing more', async () => {
  const page = await start().opened();
  puzzles(page, 1);
  // The late answer, the solution and the page's time limit all fall due after the end. The one
  // notice that counts was sent by 'ready' before it.
  sandbox.faults.once(VERIFY, { late: 50 });
  page.send({ type: 'proof', ticket: 'x'.repeat(16) });
  page.attempt.end();
  page.solving[0]!.resolve(7);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(page.notices).toHaveLength(1);
  expect(page.scripts).toEqual([]);
  expect(page.error()).toBe('');
});
