import type { Sandbox } from '../../../sandbox/sandbox';
import { apiRequest } from '../../core/api';
import { unguardedRequest } from '../../core/testing/unguardedRequest';
import { createPayer, createPaymentState } from '../checkout/hosted/payer';
import { readOrderIntent } from '../checkout/orderIntent';

/** The hosted checkout of the usual member, past the request guard. */
export function openPayer({ world }: Pick<Sandbox, 'world'>, token: string, guarded = false) {
  const session = { token, userId: world.accounts.lin.id, onCompleted: async () => {} };
  return createPayer(createPaymentState(), session, guarded ? apiRequest : unguardedRequest);
}

/** Orders a membership, and answers the request for its payment. */
export async function orderMembership({ world }: Pick<Sandbox, 'world'>, token: string) {
  const body = JSON.stringify({ subjectType: 'community_membership', subjectId: world.communities.solo.id });
  const intent = readOrderIntent(await unguardedRequest('/orders', { method: 'POST', body }, token));
  return { intent, successMessage: '会员已开通', targetScreen: 'community' } as const;
}
