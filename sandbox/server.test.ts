import { request } from 'node:https';

import { afterAll, expect, test } from 'vitest';

import { PRODUCTION_API_BASE, PRODUCTION_WEB_ORIGIN } from '../src/core/settings';
import { createSandbox } from './sandbox';
import { serve } from './server';

const sandbox = createSandbox();
const server = await serve(sandbox, { answer: (_, response) => response.end('the app') });
afterAll(() => server.close());

function statusOf(host: string, path: string): Promise<number | undefined> {
  const options = {
    host: '127.0.0.1',
    port: server.port,
    path,
    headers: { host },
    rejectUnauthorized: false,
  };
  return new Promise((resolve, reject) => {
    request(options, (reply) => resolve(reply.resume().statusCode))
      .on('error', reject)
      .end();
  });
}

test.each([
  [new URL(PRODUCTION_API_BASE).host, '/api/v1/auth/me', 401],
  [new URL(PRODUCTION_WEB_ORIGIN).host, '/', 200],
  ['localhost:8443', '/sandbox/log', 200],
  ['stranger.example:8443', '/sandbox/log', 421],
  ['localhost.stranger.example', '/', 421],
])('%s%s is answered with %i', async (host, path, status) => {
  expect(await statusOf(host, path)).toBe(status);
});

test.each([
  [{ refuse: 503, code: 'BUSY' }, 204, 503],
  [{ refuse: '503' }, 400, 401],
  [{ refuse: 503, mesage: '忙' }, 400, 401],
  [{ refused: 503 }, 400, 401],
  [{ lost: 'afterwards' }, 400, 401],
  [{ late: 10, lost: 'after' }, 400, 401],
  [undefined, 400, 401],
])('the fault %j from outside gets %i, and the next request %i', async (fault, told, met) => {
  const reply = await sandbox.handle(
    new Request(`${PRODUCTION_WEB_ORIGIN}/sandbox/faults`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ route: 'GET /auth/me', fault }),
    }),
  );
  const next = await sandbox.handle(new Request(`${PRODUCTION_API_BASE}/auth/me`));
  expect([reply.status, next.status]).toEqual([told, met]);
});
