import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';

import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';

import { http } from '../../platform/http.node';
import type { Clock, Http } from '../../platform/ports';
import { mobileErrorMessage } from '../messages/mobileErrorMessage';
import { serverNow } from '../serverClock';
import { PRODUCTION_API_BASE } from '../settings';
import { type ApiClientPorts, type ApiRequestOptions, createApiClient } from './apiClient';
import { ApiError } from './apiError';

// A real server on this machine. Pauses take no time, and a time-out comes only when a test says so.

type Reply = (response: ServerResponse, request: IncomingMessage) => void;
const json = (status: number, body: unknown): Reply => {
  return (response) => response.writeHead(status).end(JSON.stringify(body));
};
const raw =
  (status: number, body?: string): Reply =>
  (response) =>
    response.writeHead(status).end(body);
const silence: Reply = () => timeUp();
/** Starts its answer and never ends it. */
const half =
  (status: number): Reply =>
  (response) =>
    void response.writeHead(status).write('{"code":');

let replies: Reply[];
let seen: { method?: string; url?: string; headers: IncomingMessage['headers']; body: string }[];
const server = createServer(async (request, response) => {
  const { method, url, headers } = request;
  seen.push({ method, url, headers, body: await text(request) });
  // The last reply stands for every later request.
  const reply = replies.length > 1 ? replies.shift() : replies[0];
  reply?.(response, request);
});
beforeAll(() => new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve)));
afterAll(() => {
  server.closeAllConnections();
  server.close();
});

let storedToken: string | null;
let timers: number[];
let timeUp: () => void;
beforeEach(() => {
  seen = [];
  timers = [];
  storedToken = 'token';
});

const local: Http = {
  fetch(url, init) {
    const { port } = server.address() as AddressInfo;
    return http.fetch(url.replace(PRODUCTION_API_BASE, `http://127.0.0.1:${port}`), init);
  },
};

function connect(ports: Partial<ApiClientPorts> = {}) {
  return createApiClient({
    http: local,
    clock: {
      now: Date.now,
      setTimeout(callback, ms) {
        timers.push(ms);
        if (ms < 15_000) return setTimeout(callback);
        timeUp = callback;
        return undefined;
      },
      clearTimeout: (timer) => clearTimeout(timer as NodeJS.Timeout),
    },
    loadAccessToken: async () => storedToken,
    domesticRelease: true,
    ...ports,
  });
}

const failure = (request: Promise<unknown>) =>
  request.then(
    (value) => expect.fail(`resolved with ${JSON.stringify(value)}`),
    (error: unknown) => error,
  );

test('sends what the caller asks for, with the token, the key and the content type', async () => {
  replies = [json(200, { id: 1 }), raw(204), raw(200, '')];
  const { apiRequest } = connect();
  const body = JSON.stringify({ idempotencyKey: 'key-1' });
  const headers = { authorization: 'Basic x', 'X-Client': 'a' };

  expect(await apiRequest('/posts?a=1', { method: 'post', headers, body }, 'token')).toEqual({ id: 1 });
  expect(seen[0]).toMatchObject({
    method: 'POST',
    url: '/posts?a=1',
    headers: {
      authorization: 'Bearer token',
      'content-type': 'application/json',
      'idempotency-key': 'key-1',
      'x-client': 'a',
    },
    body,
  });
  expect(await apiRequest('/empty')).toBeUndefined();
  expect(await apiRequest('/empty')).toBeUndefined();
  expect(seen[1]?.headers).not.toHaveProperty('authorization');
});

const keyed = JSON.stringify({ idempotencyKey: 'key-1' });
const busy = json(503, {});
const html = raw(200, '<!doctype html><title>502</title>');
test.each<[string, Reply[], ApiRequestOptions, { pauses: number[]; error?: object }]>([
  ['a read is tried again', [busy, json(200, 1)], {}, { pauses: [250] }],
  [
    'a read fails with the second refusal',
    [busy],
    {},
    { pauses: [250], error: { status: 503, kind: 'server' } },
  ],
  ['a write is not', [busy], { method: 'POST', body: '{}' }, { pauses: [], error: { status: 503 } }],
  ['a keyed write is', [busy, json(200, 1)], { method: 'POST', body: keyed }, { pauses: [250] }],
  ['pauses grow', [busy], { retryCount: 3 }, { pauses: [250, 500, 1000], error: { retryable: true } }],
  ['what is refused for good', [json(404, {})], {}, { pauses: [], error: { kind: 'business' } }],
  ['a page in place of JSON', [html], {}, { pauses: [250], error: { status: 502, kind: 'server' } }],
  [
    'a lost connection',
    [(response) => response.destroy()],
    {},
    { pauses: [250], error: { kind: 'network', code: 'CLIENT_NETWORK_ERROR' } },
  ],
])('retries: %s', async (_, given, options, { pauses, error }) => {
  replies = [...given];
  const request = connect().apiRequest('/posts', options);
  if (error) expect(await failure(request)).toMatchObject(error);
  else expect(await request).toBe(1);
  expect(timers.filter((ms) => ms !== 15_000)).toEqual(pauses);
  expect(seen).toHaveLength(pauses.length + 1);
  expect(new Set(seen.map(({ headers }) => headers['idempotency-key'])).size).toBe(1);
});

test.each<[string, Reply, object]>([
  ['no answer', silence, { kind: 'timeout', code: 'CLIENT_TIMEOUT', retryable: true }],
  ['an answer that never ends', half(200), { kind: 'timeout', code: 'CLIENT_TIMEOUT' }],
  ['a refusal that never ends', half(404), { kind: 'business', status: 404 }],
])('the time-out covers %s', async (_, reply, error) => {
  replies = [reply];
  const untilRead: Http = {
    async fetch(url, init) {
      const response = await local.fetch(url, init);
      setTimeout(timeUp);
      return response;
    },
  };
  const { apiRequest } = connect({ http: untilRead });
  expect(await failure(apiRequest('/posts', { retryCount: 0 }))).toMatchObject(error);
});

test('only a reply that is taken tells the time, as an error page in between has one of its own', async () => {
  const at = (status: number, date: string): Reply => {
    return (response) => response.writeHead(status, { date }).end('1');
  };
  replies = [at(200, 'Fri, 01 May 2026 08:00:00 GMT'), at(502, 'Thu, 01 Jan 1970 00:00:00 GMT')];
  const { apiRequest } = connect();
  await apiRequest('/posts', {}, 'token');
  await failure(apiRequest('/posts', { retryCount: 0 }, 'token'));
  expect(new Date(serverNow()).toISOString()).toMatch(/^2026-05-01T08:00/);
});

test('an attempt has a second at least, and a transport that ignores its signal keeps nobody waiting', async () => {
  const deaf = connect({ http: { fetch: () => new Promise(() => undefined) } });
  const request = deaf.apiRequest('/posts', { retryCount: 0, timeoutMs: 5 });
  expect(await failure(request)).toMatchObject({ code: 'CLIENT_TIMEOUT' });
  expect(timers).toEqual([1000]);
});

test('50 MB that are no JSON end in a sentence', async () => {
  replies = [raw(200, `{"items":["${'x'.repeat(50_000_000)}`)];
  expect(await failure(connect().apiRequest('/posts', { retryCount: 0 }))).toMatchObject({
    status: 502,
    message: '暂时无法加载，请稍后刷新重试',
  });
});

test('a cancelled request ends at once, is not tried again, and ends on the server too', async () => {
  const cancelled = { kind: 'network', code: 'CLIENT_ABORTED', retryable: false };
  const { apiRequest } = connect();
  const caller = new AbortController();
  const closed = new Promise((resolve) => {
    replies = [
      (response) => {
        response.on('close', resolve);
        caller.abort();
      },
    ];
  });
  expect(await failure(apiRequest('/posts', { signal: caller.signal }))).toMatchObject(cancelled);
  await closed;
  expect(await failure(apiRequest('/posts', { signal: caller.signal }))).toMatchObject(cancelled);
  expect(seen).toHaveLength(1);

  const pausing = new AbortController();
  replies = [busy];
  const clock: Clock = {
    now: Date.now,
    setTimeout: (_, ms) => ms === 250 && queueMicrotask(() => pausing.abort()),
    clearTimeout: () => undefined,
  };
  const request = connect({ clock }).apiRequest('/posts', { signal: pausing.signal });
  expect(await failure(request)).toMatchObject(cancelled);
});

const progress = '/courses/0b8f2c1e-7a53-4d0e-9c65-2f1d3a4b5c6d/progress';
test.each([
  ['a code', 400, { code: 'OTP_EXPIRED', requestId: 'r1' }, 'OTP_EXPIRED', '验证码已过期，请重新获取'],
  ['a message alone', 400, { message: '验证码已过期' }, 'OTP_EXPIRED', '验证码已过期，请重新获取'],
  ['a code that is no text', 400, { code: 42, message: '验证码已过期' }, 42, '验证码已过期，请重新获取'],
  [
    'only a code that is no text',
    400,
    { code: 42, message: ['x'] },
    42,
    '信息未能提交，请检查填写内容后再试',
  ],
  [
    'a nested code',
    409,
    { error: { code: 'TAKEN' } },
    'TAKEN',
    '信息已变化，请刷新查看最新结果，先不要重复提交',
  ],
  ['a list', 422, ['no'], undefined, '信息未能提交，请检查填写内容后再试'],
  [
    'no progress yet',
    403,
    { message: '没有课程学习权益' },
    'COURSE_PROGRESS_UNAVAILABLE',
    '未获得授权，请联系管理员或社群主',
  ],
])('a refusal with %s', async (_, status, body, code, message) => {
  replies = [json(status, body)];
  const error = await failure(connect().apiRequest(progress, {}, 'token'));
  expect(error).toBeInstanceOf(ApiError);
  expect(error).toMatchObject({ status, code, message });
  // The screens show this very sentence, whatever they were doing.
  expect(mobileErrorMessage(error, '保存失败')).toBe(message);
});

test('an expired session is told once, until the notice is armed again', async () => {
  replies = [json(401, {})];
  const client = connect();
  const told: unknown[] = [];
  client.setSessionExpiryHandler((error) => told.push(error));

  await failure(client.apiRequest('/posts'));
  await failure(client.apiRequest('/posts', { suppressSessionExpiry: true }, 'token'));
  expect(told).toEqual([]);
  const requests = ['/a', '/b', '/c'].map((path) => failure(client.apiRequest(path, {}, 'token')));
  expect(await Promise.all(requests)).toContain(told[0]);
  client.notifySessionExpiredFromExternal();
  expect(told).toHaveLength(1);

  client.resetSessionExpiryNotification();
  client.notifySessionExpiredFromExternal('登录已过期，请重新登录', 'X');
  expect(told[1]).toMatchObject({ kind: 'session', status: 401, code: 'X' });

  // Without a handler the notice is spent; only installing none arms it.
  client.setSessionExpiryHandler(null);
  await failure(client.apiRequest('/posts', {}, 'token'));
  client.setSessionExpiryHandler((error) => told.push(error));
  await failure(client.apiRequest('/posts', {}, 'token'));
  expect(told).toHaveLength(2);
});

test("a late refusal of the last account's token leaves the new session alone", async () => {
  replies = [json(401, {})];
  const client = connect();
  let told = 0;
  client.setSessionExpiryHandler(() => told++, 'new');
  await failure(client.apiRequest('/posts', {}, 'old'));
  expect(told).toBe(0);
  await failure(client.apiRequest('/posts', {}, 'new'));
  expect(told).toBe(1);
});

test('a money write leaves only in a known shape and for the session that is stored', async () => {
  const id = '0b8f2c1e-7a53-4d0e-9c65-2f1d3a4b5c6d';
  const order = {
    subjectType: 'diamond',
    subjectId: id,
    clientPlatform: 'android',
    preferredChannel: 'wechat',
  };
  const body = JSON.stringify({ ...order, idempotencyKey: 'k1' });
  const pay = (text: string, ports?: Partial<ApiClientPorts>) =>
    connect(ports).apiRequest('/orders', { method: 'POST', body: text }, 'token');

  const unsupported = '当前版本暂不支持这项交易，请选择其他可用功能';
  expect(await failure(pay(JSON.stringify(order)))).toEqual(new Error(unsupported));
  expect(await failure(pay(body, { domesticRelease: false }))).toEqual(
    new Error('当前安卓内部测试包未开放交易操作'),
  );
  storedToken = 'another';
  expect(await failure(pay(body))).toEqual(new Error('登录状态已变化，交易未发送'));
  expect(seen).toEqual([]);

  storedToken = 'token';
  replies = [(response) => response.writeHead(503).end(() => (storedToken = null))];
  expect(await failure(pay(body))).toEqual(new Error('登录状态已变化，交易未发送'));
  expect(seen).toHaveLength(1);

  // A key in the caller's headers satisfies the guard.
  storedToken = 'token';
  replies = [json(200, 'closed')];
  const close = { method: 'POST', headers: { 'idempotency-key': 'k2' } };
  expect(await connect().apiRequest(`/payment-orders/${id}/close`, close, 'token')).toBe('closed');
});
