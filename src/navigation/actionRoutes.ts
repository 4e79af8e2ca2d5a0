import { type AppScreen, type Route, isRootTab } from './routes';

/** What an id from outside may look like. */
export const outsideId = /^[A-Za-z0-9_-]{1,160}$/;

const entityScreens = new Map<string, AppScreen>([
  ['community', 'community'],
  ['post', 'postDetail'],
  ['postDetail', 'postDetail'],
  ['activity', 'activityDetail'],
  ['activityDetail', 'activityDetail'],
  ['course', 'courseDetail'],
  ['courseDetail', 'courseDetail'],
]);

/** Where the action of a notice leads; null when it leads nowhere. */
export function navigationFromAction(action: unknown, entityId?: unknown): Route | null {
  const word = typeof action === 'string' ? action.trim() : '';
  const tab = word === 'messages' ? 'notifications' : word;
  if (isRootTab(tab) && tab !== 'publish') return entityId === undefined ? { screen: tab } : null;
  const screen = entityScreens.get(word);
  const id = typeof entityId === 'string' ? entityId.trim() : '';
  return screen && outsideId.test(id) ? { screen, entityId: id } : null;
}
