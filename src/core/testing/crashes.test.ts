import { expect, test } from 'vitest';

import { oncePerKey } from '../../../sandbox/answers';
import { routes } from '../../../sandbox/route';
import { createSandbox } from '../../../sandbox/sandbox';
import { surviveCrashes } from './crashes';
import type { Mistake } from './smallJournal';

function orderWith(mistake?: Mistake) {
  let ordered: string[] = [];
  return surviveCrashes({
    sandbox: () => {
      ordered = [];
      return createSandbox({
        routes: routes({
          'POST /leaves': (request, world) =>
            oncePerKey(request, world, () => ordered.push(String(request.body.idempotencyKey))),
          'GET /leaves/{key}': ({ params }) => ordered.includes(params.key),
        }),
      });
    },
    write: async ({ token }) => (await import('./smallJournal')).order(token, mistake),
    restart: async ({ token }) => (await import('./smallJournal')).settle(token),
    effects: () => ordered.length,
  });
}

test('a sound journal survives a crash anywhere', () => orderWith());

test.each<[Mistake, string]>([
  ['sends before it writes', 'effects that the phone knows nothing of, killed after step 1, POST'],
  ['forgets before it knows', 'effects that the phone knows nothing of, killed after step 3, POST'],
  ['sends again with a new key', 'effects when tried again offline, killed after step 2, POST'],
])('a journal that %s is caught', async (mistake, sentence) => {
  await expect(orderWith(mistake)).rejects.toThrow(sentence);
});
