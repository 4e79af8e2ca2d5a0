import { expect, test } from 'vitest';

import { type Route, createRoute } from '../../navigation/routes';
import { type Scene, isReturnStack, nextScenes } from './returnStack';

/** Walks through "screen/entity" places and tells what is mounted at the end, with how often it came back. */
function walk(...places: string[]): string[] {
  let scenes: readonly Scene<string>[] = [];
  for (const place of places) {
    const [screen, entityId] = place.split('/');
    const next = nextScenes(scenes, createRoute(screen as Route['screen'], entityId), place);
    scenes = isReturnStack(next) ? next : [];
  }
  return scenes.map(({ content, revision }) => (revision ? `${content} +${revision}` : content));
}

test.each([
  [
    ['search', 'postDetail/p1', 'author/a', 'postDetail/p2'],
    ['search', 'postDetail/p1', 'author/a', 'postDetail/p2'],
  ],
  [
    ['search', 'postDetail/p1', 'author/a', 'postDetail/p2', 'author/a'],
    ['search', 'postDetail/p1', 'author/a +1'],
  ],
  [['search', 'community/c', 'plaza', 'search'], ['search']],
  [
    ['search', 'community/c', 'activities'],
    ['search', 'activities'],
  ],
  [['search', 'author/a', 'activities'], []],
  [
    ['myActivities', 'activityDetail/x', 'activityDetail/y'],
    ['myActivities', 'activityDetail/y'],
  ],
  [
    ['postDetail/p', 'author/a', 'author/b'],
    ['postDetail/p', 'author/b'],
  ],
  [
    ['search', 'courseDetail/k', 'courseLesson/k|1'],
    ['search', 'courseLesson/k|1'],
  ],
  [['settings', 'security'], []],
])('after %j there is %j', (places, mounted) => {
  expect(walk(...places)).toEqual(mounted);
});
