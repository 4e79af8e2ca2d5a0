/*
 * Signs the owner in and reads her access once through the same function that a screen later calls
 * to refresh it, so both come from the sandbox's current memberships.
 */
import { membershipOf } from '../../../sandbox/world/communities';
import { apiRequest } from '../../core/api';
import { connectSandbox } from '../../core/testing/sandbox';
import type { AccessContext } from '../../navigation/access';

/** The owner of the reading club on a sandbox of her own, with what the shell gives a screen. */
export async function signedInAuthor() {
  const sandbox = connectSandbox();
  const { accounts, communities } = sandbox.world;
  const token = await sandbox.signIn();
  const communityId = communities.reading.id;
  // Without an argument it asks for the reading club. The cast checks nothing at run time.
  const onRefreshAccess = (id = communityId) =>
    apiRequest(`/account/access-context?communityId=${id}`, {}, token) as Promise<AccessContext>;
  const access = await onRefreshAccess();
  const inputs = {
    token,
    accountId: accounts.lin.id,
    communityId,
    contextVersion: '1',
    access,
    onRefreshAccess,
  };

  // Changes the sandbox's membership only. `inputs.access` was read earlier, so a screen learns of
  // the loss through `onRefreshAccess`.
  function withdraw(capability: string): void {
    const membership = membershipOf(communities.reading, accounts.lin.id)!;
    membership.capabilities = membership.capabilities.filter((one) => one !== capability);
  }
  return { ...sandbox, inputs, withdraw };
}
