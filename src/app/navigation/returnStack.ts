import type { AppScreen, Route } from '../../navigation/routes';

/** A screen that stays mounted while another one, opened from it, is on show. */
export interface Scene<Content> {
  readonly key: string;
  readonly route: Route;
  readonly content: Content;
  /** How often it has been returned to. */
  readonly revision: number;
}

/** For each screen that is kept, what can be opened from it without losing it. */
const children: Partial<Record<AppScreen, readonly AppScreen[]>> = {
  search: ['postDetail', 'courseDetail', 'activities', 'activityDetail', 'community', 'author'],
  author: ['postDetail', 'activityDetail', 'courseDetail'],
  postDetail: ['author'],
  myActivities: ['activityDetail', 'activities'],
};

/** A course and its lessons are one scene. */
function sceneKey({ screen, entityId = '' }: Route): string {
  const course = screen === 'courseDetail' || screen === 'courseLesson';
  return course ? `course:${entityId.split('|')[0]}` : `${screen}:${entityId}`;
}

const keeps = (parent: Route | undefined, child: Route) =>
  parent !== undefined && Boolean(children[parent.screen]?.includes(child.screen));

/** The scenes after a change of route, oldest first. The last one is on show. */
export function nextScenes<Content>(
  scenes: readonly Scene<Content>[],
  route: Route,
  content: Content,
): readonly Scene<Content>[] {
  const key = sceneKey(route);
  const place = scenes.findIndex((scene) => scene.key === key);
  const known = scenes[place];
  if (known) {
    const returned = place < scenes.length - 1;
    return [
      ...scenes.slice(0, place),
      { key, route, content, revision: known.revision + (returned ? 1 : 0) },
    ];
  }

  const scene = { key, route, content, revision: 0 };
  const oldest = scenes[0]?.route;
  const newest = scenes.at(-1)?.route;
  if (keeps(newest, route)) return [...scenes, scene];
  if (newest?.screen === 'author' && route.screen === 'author') return [...scenes.slice(0, -1), scene];
  const fromStart =
    oldest?.screen === 'myActivities' || (oldest?.screen === 'search' && newest?.screen !== 'author');
  return fromStart && keeps(oldest, route) ? [...scenes.slice(0, 1), scene] : [scene];
}

/** Alone, only a screen is kept from which others open. */
export function isReturnStack(scenes: readonly Scene<unknown>[]): boolean {
  return scenes.length > 1 || scenes.some(({ route }) => route.screen in children);
}
