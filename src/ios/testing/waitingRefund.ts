import type { Sandbox } from '../../../sandbox/sandbox';
import { unguardedRequest } from '../../core/testing/unguardedRequest';
import { waitingRefunds } from '../../merchant/testing/ownerRefunds';
import { merchantOwner } from './merchantOwner';

/** The first refund in the reading club's queue, made to ask for five yuan. */
export const fiveYuanRefund = ({ world }: Pick<Sandbox, 'world'>) =>
  Object.assign(waitingRefunds(world)[0]!, { requestedMinor: 500 });

/** An owner whose decisions pass the guard, and a refund that waits for one. */
export async function ownerWithRefund() {
  const owner = await merchantOwner();
  return { ...owner, scope: { ...owner.context, request: unguardedRequest }, refund: fiveYuanRefund(owner) };
}
