import { expect, test } from 'vitest';

import { PRODUCTION_API_BASE } from '../src/core/settings';
import { clampedPageOf, countedPageOf, oncePerKey, pageOf } from './answers';
import { openRoutes, routes, type SandboxRequest, under } from './route';
import { createRouter } from './router';
import { createSandbox } from './sandbox';
import { joinApplicationReviewed } from './world/membership';

function call(sandbox: ReturnType<typeof createSandbox>, path: string, token?: string) {
  const headers = token ? { authorization: `Bearer ${token}` } : undefined;
  return sandbox.handle(new Request(PRODUCTION_API_BASE + path, { headers }));
}

test('answers a member, and a stranger with 401, and logs both', async () => {
  const sandbox = createSandbox();
  const { lin } = sandbox.world.accounts;
  const reply = await call(sandbox, '/auth/me?x=1', sandbox.world.sessions.open(lin));
  expect(await reply.json()).toMatchObject({ id: lin.id, phoneMasked: '138****0001' });
  const refusal = await call(sandbox, '/auth/me', 'zts_unknown');
  expect(refusal.status).toBe(401);
  expect(await refusal.json()).toMatchObject({ code: 'UNAUTHORIZED', requestId: expect.any(String) });
  expect((await call(sandbox, '/nowhere')).status).toBe(404);
  expect(sandbox.log.map(({ route, query }) => [route, query])).toEqual([
    ['GET /auth/me', '?x=1'],
    ['GET /auth/me', ''],
    [null, ''],
  ]);
});

test('each fault strikes once', async () => {
  const sandbox = createSandbox();
  const me = 'GET /auth/me';
  const token = sandbox.world.sessions.open(sandbox.world.accounts.lin);
  const next = () => call(sandbox, '/auth/me', token);

  sandbox.faults.once(me, { refuse: 503 });
  sandbox.faults.once(me, { change: 'nickname', to: 7 });
  sandbox.faults.once(me, { change: 'nickname', to: undefined });
  sandbox.faults.once(me, { answer: '<html>' });
  expect((await next()).status).toBe(503);
  expect(await (await next()).json()).toMatchObject({ nickname: 7, publicId: 'ZTV100001' });
  expect(await (await next()).json()).not.toHaveProperty('nickname');
  expect(await (await next()).text()).toBe('<html>');
  expect(await (await next()).json()).toMatchObject({ nickname: '林小满' });
  expect(() => sandbox.faults.once('GET /auth/mee', { refuse: 500 })).toThrow('no route');

  const logout = (lost: 'before' | 'after') => {
    sandbox.faults.once('POST /auth/logout', { lost });
    const headers = { authorization: `Bearer ${token}` };
    return sandbox.handle(new Request(`${PRODUCTION_API_BASE}/auth/logout`, { method: 'POST', headers }));
  };
  await expect(logout('before')).rejects.toThrow('fetch failed');
  expect((await next()).status).toBe(200);
  await expect(logout('after')).rejects.toThrow('fetch failed');
  expect((await next()).status).toBe(401);
});

test('a late reply can be given up', async () => {
  const sandbox = createSandbox();
  const controller = new AbortController();
  sandbox.faults.once('GET /auth/me', { late: 60_000 });
  const reply = sandbox.handle(new Request(`${PRODUCTION_API_BASE}/auth/me`, { signal: controller.signal }));
  setTimeout(() => controller.abort(), 5);
  await expect(reply).rejects.toThrow('aborted');
});

test('fixed paths win over names, wherever they stand in the table', () => {
  const find = createRouter([
    ...routes({ 'GET /orders/{id}': ({ params }) => params.id, 'GET /orders/{id}/refunds': () => null }),
    ...openRoutes({ 'GET /orders/mine': () => null, 'GET /{kind}/mine/refunds': () => null }),
  ]);
  expect(find('GET', '/orders/mine')?.route.key).toBe('GET /orders/mine');
  expect(find('GET', '/orders/a%20b')?.params).toEqual({ id: 'a b' });
  expect(find('GET', '/orders/mine/refunds')?.route.key).toBe('GET /orders/{id}/refunds');
  expect(find('POST', '/orders/mine')).toBeNull();
  expect(() => createRouter(routes({ 'GET /a/{x}': () => 1, 'GET /a/{y}': () => 2 }))).toThrow('Two routes');
});

test('a route may stand on any host, but not where another stands', async () => {
  const me = openRoutes({ 'GET /auth/me': () => 'elsewhere' });
  const { handle } = createSandbox({ routes: under('https://other.example', me) });
  expect(await (await handle(new Request('https://other.example/auth/me'))).json()).toBe('elsewhere');
  expect(() => createSandbox({ routes: me })).toThrow("Two routes answer 'GET /auth/me'");
});

test('an application waits for its verdict, which others hear of and the access context shows', async () => {
  const sandbox = createSandbox();
  const { accounts, communities, sessions, later } = sandbox.world;
  const token = sessions.open(accounts.register('13900000000', '新人'));
  const version = async () =>
    (await (await call(sandbox, '/account/access-context', token)).json()).contextVersion;
  const community = Object.assign(communities.birds, { joinMode: 'approval', joinAgreement: '' });
  const apply = () =>
    sandbox.handle(
      new Request(`${PRODUCTION_API_BASE}/communities/${community.id}/join-applications`, {
        method: 'POST',
        headers: { authorization: `Bearer ${token}` },
      }),
    );
  const heard: string[] = [];
  joinApplicationReviewed.on(({ status }, world) => world === sandbox.world && heard.push(status));

  const asStranger = await version();
  await apply();
  later.decide('join application', 'rejected');
  expect(() => later.decide('join application')).toThrow('waits');
  expect(await version()).toBe(asStranger);

  later.delayMs = 1;
  await apply();
  await expect.poll(() => heard).toEqual(['rejected', 'approved']);
  const asMember = await version();
  community.members.at(-1)!.role = 'admin';
  expect(new Set([asStranger, asMember, await version()]).size).toBe(3);
});

function request(fields: Partial<SandboxRequest>): SandboxRequest<never> {
  return { route: 'POST /orders', path: '/orders', headers: {}, query: {}, body: {}, ...fields } as never;
}

test('a key used again gives the record as it stands; with other content it is refused', () => {
  const { world } = createSandbox();
  const headers = { 'idempotency-key': 'k1' };
  const send = (body: object) =>
    oncePerKey(request({ headers, body: { ...body } }), world, () => ({ status: 'pending' }));
  const made = send({ sum: 1 });
  made.status = 'paid';
  expect(send({ sum: 1 })).toBe(made);
  expect(() => send({ sum: 2 })).toThrow('幂等键');
});

test('pages say which page they are', () => {
  const items = [1, 2, 3, 4, 5];
  const query = { page: '3', pageSize: '2' };
  expect(pageOf(request({ query }), items)).toEqual({ items: [5], total: 5, page: 3, pageSize: 2 });
  expect(clampedPageOf(request({ query: { page: '9', pageSize: '2' } }), items)).toEqual({
    items: [5],
    total: 5,
    page: 3,
    pageSize: 2,
    pageCount: 3,
  });
  expect(countedPageOf(request({ query: { page: '9', pageSize: '2' } }), items)).toMatchObject({
    items: [],
    page: 9,
    pageCount: 3,
  });
  expect(() => pageOf(request({ query: { page: '0' } }), items)).toThrow('page');
});
