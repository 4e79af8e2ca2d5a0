import { expect, test } from 'vitest';

import { RequestScopeGuard } from './requestScopeGuard';

const scope = { accountId: 'a', sessionKey: 't', communityId: '', contextVersion: 'pending' };

test('only the latest request may act, and only in its own scope', () => {
  const guard = new RequestScopeGuard();
  const first = guard.begin(scope);
  const second = guard.begin(scope);
  expect(guard.isCurrent(first, scope)).toBe(false);
  expect(guard.isCurrent(second, scope)).toBe(true);
  expect(guard.isCurrent(second, { ...scope, contextVersion: '2' })).toBe(false);

  guard.invalidate();
  expect(guard.isCurrent(second, scope)).toBe(false);
  expect(guard.refine(second, scope)).toBeNull();
});

test('a request goes on under the scope that it learned', () => {
  const guard = new RequestScopeGuard();
  const ticket = guard.begin(scope);
  const alike = guard.refine(ticket, { ...scope, note: 'not compared' });
  expect(alike && guard.isCurrent(alike, scope) && guard.isCurrent(ticket, scope)).toBe(true);

  const learned = { ...scope, communityId: 'c' };
  const refined = guard.refine(ticket, learned);
  expect(refined && guard.isCurrent(refined, learned)).toBe(true);
  expect(guard.isCurrent(ticket, scope)).toBe(false);
});
