/*
 * Tests the crash checker itself, on a small journal that can be told to make one mistake.
 * `orderWith` supplies a sandbox that keeps its orders in a list, and the journal's ordering and
 * settling as the two lives. The sound journal must pass, and each mistake must fail with the
 * sentence beside it.
 */
import { expect, test } from 'vitest';

import { oncePerKey } from '../../../sandbox/answers';
import { routes } from '../../../sandbox/route';
import { createSandbox } from '../../../sandbox/sandbox';
import { surviveCrashes } from './crashes';
import type { Mistake } from './smallJournal';

function orderWith(mistake?: Mistake, notJournal?: RegExp) {
  let ordered: string[] = [];
  return surviveCrashes({
    sandbox: () => {
      // Each sandbox starts a new list: `effects` counts it, and orders left from an earlier run
      // would break the limit of one.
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
    restart: async ({ token }) => (await import('./smallJournal')).settle(token, mistake),
    effects: () => ordered.length,
    notJournal,
  });
}

test('a sound journal survives a crash anywhere', () => orderWith());

// Each sentence is part of an assertion message: what was found, then the mishap and the step it
// hit. With 'sends before it writes', the kill leaves one order and no record, so a restart that
// finds nothing contradicts the count of 1.
test.each<[Mistake, string]>([
  ['sends before it writes', 'the phone knows nothing of, killed after POST'],
  ['does not wait for its record', 'left before their record was stored, undisturbed'],
  ['sends though its record failed', 'left before their record was stored, a failure of writing'],
  ['forgets before it knows', 'the phone knows nothing of, undisturbed'],
  ['takes a lost reply for a refusal', 'the phone knows nothing of, a lost reply to POST'],
  ['takes a gateway timeout for a refusal', 'the phone knows nothing of, a gateway timeout after POST'],
  ['takes an unreadable record for none', 'tried again on unreadable storage, killed after POST'],
  ['takes its record for a receipt', "a write that is 'done', killed after writing"],
  ['sends again with a new key', 'tried again after a restart offline, killed after POST'],
])('a journal that %s is caught', async (mistake, sentence) => {
  await expect(orderWith(mistake)).rejects.toThrow(sentence);
});

test('a record that is called no journal is not waited for, but the effects still count', async () => {
  // The pattern keeps those writes out of what a request must wait for. The mistake therefore
  // passes that check and fails later, when the restart finds nothing although an order was made.
  await expect(orderWith('sends though its record failed', /small_journal/)).rejects.toThrow(
    'the phone knows nothing of, a failure of writing',
  );
});
