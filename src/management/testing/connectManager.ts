/*
 * Signs a test in to the sandbox and returns the sandbox together with one community, its first
 * member and the values that management screens need as props. `readAccess` is a function so that
 * a test can rearrange the world first and read the access context afterwards.
 */
import { apiRequest } from '../../core/api';
import { accessContextPath } from '../../core/session/memberAccess';
import { connectSandbox } from '../../core/testing/sandbox';
import type { AccessContext } from '../../navigation/access';

/** A sandbox in which the owner of the reading club is signed in. */
export async function connectManager() {
  const sandbox = connectSandbox();
  const community = sandbox.world.communities.reading;
  const owner = community.members[0]!;
  const token = await sandbox.signIn();
  const readAccess = async () =>
    (await apiRequest(accessContextPath(community.id), {}, token)) as AccessContext;
  return {
    ...sandbox,
    community,
    owner,
    readAccess,
    scope: { accountId: owner.accountId, token, communityId: community.id },
  };
}
