/*
 * Tests how receipts are read, and that a deletion is requested no more than once even if the app
 * dies at some point along the way.
 */
import { expect, test } from 'vitest';

import { ownView } from '../../../../sandbox/world/accounts';
import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { testReader } from '../../../core/testing/replies';
import { deletionReceipt } from './deletionReceipt';

const receipt = {
  requestId: ' d1',
  status: 'failed',
  requestedAt: '2026-05-01',
  retainedFinancialDataNotice: '',
};

/**
 * Turns the receipt's own error code into the wording used for the reader test. Other errors pass
 * unchanged, so an unrelated failure can't count as a proper refusal.
 */
function readOrTell(reply: unknown) {
  try {
    return deletionReceipt(reply);
  } catch (error) {
    throw String(error).endsWith('RECEIPT_INVALID') ? new Error('无法确认') : error;
  }
}
testReader('a deletion receipt', readOrTell, receipt, null);

// Undefined is a broken reply, and the sample's fields aren't enough for a completed deletion.
test.each([[undefined], [{ ...receipt, status: 'completed' }]])('%j is no receipt', (reply) => {
  expect(() => deletionReceipt(reply)).toThrow('ACCOUNT_DELETION_RECEIPT_INVALID');
});

async function opened({ token, account }: Life) {
  const { createIOSAccountDeletion } = await import('./createIOSAccountDeletion');
  const deletion = createIOSAccountDeletion({ token, user: ownView(account) });
  // Subscribes before opening so that no change is missed. The timeout lets the first inspection
  // finish and release its lock; a second one called too early would return without doing
  // anything.
  await new Promise<void>((resolve) => {
    deletion.subscribe(() => deletion.getSnapshot().phase !== 'loading' && setTimeout(resolve));
    deletion.open();
  });
  return deletion;
}

test('a deletion is asked for at most once, wherever the app dies', () =>
  surviveCrashes({
    async write(life) {
      // Whoever still owns a community is refused.
      for (const member of life.sandbox.world.communities.reading.members) member.role = 'member';
      await (await opened(life)).inspect(async () => true);
    },
    // Only 'ready' means that nothing was asked for. A phase such as 'unknown' counts as pending,
    // since the request may or may not have arrived.
    async restart(life) {
      const { phase } = (await opened(life)).getSnapshot();
      return phase === 'ready' ? 'nothing' : phase === 'processing' ? 'done' : 'pending';
    },
    effects: ({ sent }) => sent('POST /me/account-deletion').length,
  }));
