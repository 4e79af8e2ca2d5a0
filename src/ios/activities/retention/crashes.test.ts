/*
 * Prepares, asserts and posts one registration under `surviveCrashes`, then reads the slot back
 * after a restart to tell whether a request was left behind.
 */
import { test } from 'vitest';

import { uuid } from '../../../core/ids';
import { type Life, surviveCrashes } from '../../../core/testing/crashes';

const [entityId, ticketTypeId] = [uuid(), uuid()];
const body = JSON.stringify({
  freeOnly: true,
  attendeeName: '林',
  attendeePhone: '',
  formAnswers: {},
  ticketTypeId,
});
const activityOf = ({ account }: Life) => ({ api: 'https://a.cn', accountId: account.id, entityId });

// No flow registers through this store yet, so the test sends the request itself and counts what arrives.
test('a stored request is let out at most once, wherever the app dies', () =>
  surviveCrashes({
    async write(life) {
      const { prepareFreeActivity, assertFreeActivityWritable } = await import('./freeActivitySlots');
      const { apiRequest } = await import('../../../core/api');
      const request = { ticketId: ticketTypeId, requestKey: uuid(), body };
      // Without `started` the slot may hold a request that has already gone out, so going on could
      // make a second POST.
      if (!(await prepareFreeActivity(activityOf(life), request, () => true)).started) return;
      await assertFreeActivityWritable(activityOf(life), request.requestKey, body);
      // A retry could send the same request twice. A failed call is ignored, since the request may
      // have arrived all the same.
      await apiRequest(
        `/activities/${entityId}/register`,
        { method: 'POST', retryCount: 0 },
        life.token,
      ).catch(() => null);
    },
    async restart(life) {
      const { readFreeActivitySlot } = await import('./freeActivitySlots');
      // An entry whose slot was never written still reads as pending, in the read-only form.
      return (await readFreeActivitySlot(activityOf(life))) === null ? 'nothing' : 'pending';
    },
    effects: (sandbox) => sandbox.sent('POST').length,
  }));
