import { expect, test } from 'vitest';

import {
  installAndroidRequestDiagnostics,
  type RequestDiagnosticsEntry,
  type WatchedHost,
} from './requestDiagnostics';

const BASE = 'https://api.test/api/v1';
const ID = '0b8f2c1e-7a53-4d0e-9c65-2f1d3a4b5c6d';
const scope = { accountId: ID, token: 'secret-token' };
const headers = { authorization: 'Bearer secret-token' };

function install(reply: () => Response, more: object = {}) {
  const entries: RequestDiagnosticsEntry[] = [];
  const host: WatchedHost = { fetch: async () => reply() };
  const original = host.fetch;
  const record = (entry: RequestDiagnosticsEntry) => entries.push(entry);
  const uninstall = installAndroidRequestDiagnostics({
    enabled: true,
    scope,
    host,
    record,
    baseUrl: BASE,
    ...more,
  });
  const send = async (path: string, init = {}) => {
    const response = await host.fetch(path.startsWith('http') ? path : BASE + path, { headers, ...init });
    await new Promise(setImmediate);
    return response;
  };
  return { entries, host, original, uninstall, send };
}

test('records a search without its text, and never the token', async () => {
  const { entries, send } = install(() => Response.json({}));
  await send('/search?q=ZTV&page=2&type=post&pageSize=many');
  await send('/search?q=private', {
    method: 'post',
    body: JSON.stringify({ sessionToken: 's', sequence: 3 }),
  });
  expect(entries.map((entry) => entry.parameters)).toEqual([
    { queryLength: 3, diagnosticQuery: 'ZTV', page: 2, type: 'post' },
    { queryLength: 7, hasSessionToken: true, sequence: 3 },
  ]);
  expect(entries[1]).toMatchObject({ method: 'POST', path: '/search', tokenMatchesAccountSession: true });
  expect(JSON.stringify(entries)).not.toMatch(/secret|private/);
});

test('says why a reply was refused, and leaves it to its caller', async () => {
  const refusal = { code: 'COURSE_ENTITLEMENT_REQUIRED', message: '需要有效课程权益才能学习' };
  const { entries, send } = install(() => Response.json(refusal, { status: 403 }));
  const response = await send(`/courses/${ID}/progress`);
  expect(await response.json()).toEqual(refusal);
  expect(entries).toMatchObject([
    { status: 403, errorCode: refusal.code, errorCategory: 'ENTITLEMENT_RESTRICTION' },
  ]);
});

test('learns from the profile whether the session is the account that it watches', async () => {
  const { entries, send } = install(() => Response.json({ id: ID }));
  await send('/search');
  await send('/auth/me');
  await send('/search');
  expect(entries.map((entry) => entry.sessionAccountVerified)).toEqual([false, true, true]);
  expect(entries[1]?.serverAccountId).toBe(ID);
});

test('notes a failed send and passes the failure on', async () => {
  const { entries, send } = install(() => {
    throw new TypeError('offline');
  });
  await expect(send('/auth/me')).rejects.toThrow('offline');
  expect(entries).toMatchObject([{ status: null, errorCategory: 'TRANSPORT_REJECTED' }]);
});

test('watches nothing else, and nothing after it was taken out', async () => {
  const { entries, host, original, send, uninstall } = install(() => Response.json({}));
  for (const path of [
    `/courses/${ID}/reviews`,
    '/me/diamonds',
    'https://other.test/api/v1/search',
    'https://a@api.test/api/v1/search',
  ]) {
    await send(path);
  }
  uninstall();
  await send('/search');
  expect(entries).toEqual([]);
  expect(host.fetch).toBe(original);

  const refused = install(() => Response.json({}), { scope: { ...scope, token: '' } });
  expect(refused.host.fetch).toBe(refused.original);
});
