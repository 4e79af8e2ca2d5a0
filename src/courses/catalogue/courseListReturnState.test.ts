import { expect, test } from 'vitest';

import { androidCourseListReturnState, myCoursesReturnState } from './courseListReturnState';

const reading = { id: 'c1', name: '城南读书会' };

test('a list comes back as it was left, each with its own state', () => {
  const owner = {};
  const scope = {};
  const open = (name = 'catalog:courses') => androidCourseListReturnState(owner, scope, name);
  open().setFilter(reading);
  for (const page of [3, 0, 100_001, 2.5]) open().savePage(page);
  open().select('a');
  open().offsets.set('list', 800);
  open().setFilter({ ...reading, name: '改名了' });
  expect([open().page(), open().selectedId(), open().filter(), open().offsets.get('list')]).toEqual([
    3,
    'a',
    reading,
    800,
  ]);
  expect([open('catalog:activities').page(), open('catalog:activities').filter()]).toEqual([1, null]);

  open().setFilter(null);
  expect([open().page(), open().selectedId(), open().filter(), open().offsets.size]).toEqual([
    1,
    null,
    null,
    0,
  ]);
});

test('a new scope forgets, and what the old one still holds changes nothing', () => {
  const owner = {};
  const old = myCoursesReturnState(owner, {});
  old.savePage(5);
  old.select('a');
  const present = myCoursesReturnState(owner, {});
  old.savePage(7);
  old.reset();
  expect([old.page(), old.selectedId(), present.page(), present.selectedId()]).toEqual([1, null, 1, null]);
  present.savePage(2);
  expect(old.page()).toBe(1);
});
