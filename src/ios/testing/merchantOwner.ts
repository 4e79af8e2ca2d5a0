import type { Sandbox } from '../../../sandbox/sandbox';
import { connectSandbox } from '../../core/testing/sandbox';

/** Takes the community of the usual member back to before its application; without a subject too, if wanted. */
export function beforeApplying<Server extends Sandbox>(sandbox: Server, { hasSubject = true } = {}) {
  const { communities, merchantApplications, merchants } = sandbox.world;
  const onboarding = merchantApplications.of(communities.reading);
  Object.assign(onboarding, { application: null }, hasSubject ? {} : { profile: null });
  Object.assign(merchants.of(communities.reading.id)!, { status: 'draft' });
  return { ...sandbox, onboarding };
}

/** The signed-in owner of a community whose merchant account is open. */
export async function merchantOwner() {
  const sandbox = connectSandbox();
  const { accounts, communities, merchantApplications } = sandbox.world;
  const context = {
    token: await sandbox.signIn(),
    accountId: accounts.lin.id,
    communityId: communities.reading.id,
  };
  return { ...sandbox, context, onboarding: merchantApplications.of(communities.reading) };
}
