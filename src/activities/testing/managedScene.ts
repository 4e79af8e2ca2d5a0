import type { Sandbox } from '../../../sandbox/sandbox';
import { connectSandbox } from '../../core/testing/sandbox';
import { setAppState } from '../../platform/appLifecycle.node';
import { createMemoryStore, setSecureStore, type StoredValues } from '../../platform/secureStore.node';

export const DRAFT = '春天的诗歌朗读会';
export const UNLISTED = '书架整理志愿日';

/** What the panels and clients of an activity of `lin` are made with. */
export function organiserScope({ world }: Pick<Sandbox, 'world'>, token: string, title: string) {
  const { id: activityId, communityId } = world.activities.titled(title);
  return { accountId: world.accounts.lin.id, token, communityId, activityId };
}

/** `lin` on a phone that has nothing stored, with one of her activities. */
export function managedScene(title: string) {
  const stored: StoredValues = new Map();
  setSecureStore(createMemoryStore(stored));
  setAppState('active');
  const sandbox = connectSandbox();
  const token = sandbox.world.sessions.open(sandbox.world.accounts.lin);
  const activity = sandbox.world.activities.titled(title);
  return { ...sandbox, stored, activity, scope: organiserScope(sandbox, token, title) };
}
