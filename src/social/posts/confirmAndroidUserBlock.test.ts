/*
 * Runs the blocking of a user against the sandbox and judges it by what the caller gets and by the
 * order of HTTP methods in the log. `member` signs in and hands out the tools for that, among them
 * a `state` that plays the part of the waiting screen.
 */
import { expect, test } from 'vitest';

import { setSessionExpiryHandler } from '../../core/api';
import { testReader } from '../../core/testing/replies';
import { connectSandbox } from '../../core/testing/sandbox';
import { confirmAndroidUserBlock, readBlockedUserIds } from './confirmAndroidUserBlock';

testReader('the block list', readBlockedUserIds, [
  { userId: 'chen', nickname: '陈知远', blockedAt: '2026-03-07T06:00:00.000Z' },
]);

async function member() {
  const { world, log, faults, signIn } = connectSandbox();
  const token = await signIn();
  // An object rather than a plain value, so that a test can change it while a block is under way.
  const state = { isCurrent: true };
  const block = () => confirmAndroidUserBlock(token, world.accounts.chen.id, () => state.isCurrent);
  const sent = () => log.map(({ method }) => method).join(' ');
  return { world, faults, block, sent, state };
}

test('a block is sent once, and proved by the list', async () => {
  const { block, sent, world } = await member();
  expect(await block()).toBe(true);
  expect(await block()).toBe(true);
  // The first call reads, posts and reads again. The second finds the name in its first read and
  // stops there.
  expect(sent()).toBe('GET POST GET GET');
  expect(world.blocks.filter(({ byId }) => byId === world.accounts.lin.id)).toHaveLength(1);
});

test.each([
  ['an answer that says no', { change: 'blocked', to: 1 } as const, 'GET POST'],
  ['a list without the name', { change: '0.userId', to: 'someone' } as const, 'GET POST GET'],
])('%s leaves the block unconfirmed', async (_, fault, requests) => {
  const { block, sent, faults } = await member();
  if (requests === 'GET POST') faults.once('POST /users/{id}/block', fault);
  else {
    // Faults on a route are used up in order: this one is spent on the first read, so that the
    // altered name turns up in the confirming one.
    faults.once('GET /me/blocked-users', { late: 0 });
    faults.once('GET /me/blocked-users', fault);
  }
  await expect(block()).rejects.toThrow('屏蔽结果尚未确认，请重新核对，勿重复提交');
  expect(sent()).toBe(requests);
});

test('whoever has left gets neither a failure nor another request', async () => {
  const { block, sent, state, faults } = await member();
  const expired: unknown[] = [];
  setSessionExpiryHandler((error) => void expired.push(error));
  faults.once('GET /me/blocked-users', { refuse: 401 });
  const left = block();
  // The request has already started by now, so its 401 meets a caller who no longer waits.
  state.isCurrent = false;
  expect(await left).toBe(false);
  expect(expired).toEqual([]);

  state.isCurrent = true;
  faults.once('GET /me/blocked-users', { refuse: 401 });
  await expect(block()).rejects.toMatchObject({ status: 401 });
  expect(expired).toHaveLength(1);
  // One read for each call: the refusal ends both before anything is posted.
  expect(sent()).toBe('GET GET');
});
