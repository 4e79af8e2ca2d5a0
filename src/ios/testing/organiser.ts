import { register } from '../../../sandbox/world/registrations';
import { connectSandbox } from '../../core/testing/sandbox';

/** The organiser of a free activity whose only registration is a member's confirmed one. */
export async function organiser() {
  const sandbox = connectSandbox();
  const { world } = sandbox;
  const activity = world.activities.titled('旧书交换日');
  world.registrations.all.length = 0;
  const ticket = register(world, world.accounts.zhou, activity);
  const context = {
    token: await sandbox.signIn(),
    accountId: world.accounts.lin.id,
    communityId: activity.communityId,
  };
  return { ...sandbox, activity, ticket, props: { context, contextVersion: '1', activityId: activity.id } };
}
