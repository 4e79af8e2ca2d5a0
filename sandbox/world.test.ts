/*
 * Checks the generated world as a whole: its records are filled in and consistent, ids are unique,
 * and a newcomer is not mentioned in records made after they registered. The first two tests only
 * read one shared world with a fixed clock; the last changes its world and so creates its own.
 */
import { expect, test } from 'vitest';

import { createSandbox } from './sandbox';

const { world } = createSandbox({ now: () => Date.parse('2026-12-20T06:00:00Z') });
const { accounts, communities, posts, courses, activities, plaza } = world;

test('the texts of the world are complete', () => {
  expect(communities.all.length).toBeGreaterThan(12);
  for (const { id, name, description, members } of communities.all) {
    expect([name, description, members[0]?.role]).toEqual([
      expect.any(String),
      expect.stringMatching(/./),
      'owner',
    ]);
    expect(communities.byId(id)?.name).toBe(name);
  }
  for (const { title, body, authorId, createdAt } of posts.all) {
    expect([title, body], title).toEqual([expect.stringMatching(/./), expect.stringMatching(/./)]);
    expect(accounts.byId(authorId), title).not.toBeNull();
    expect(Date.parse(createdAt), title).toBeLessThanOrEqual(world.now());
  }
  for (const { title, description, chapters } of courses.all) {
    expect([description, chapters[0]?.lessons[0]?.title], title).toEqual([
      expect.stringMatching(/./),
      expect.stringMatching(/./),
    ]);
    const articles = chapters.flatMap(({ lessons }) => lessons).filter(({ type }) => type === 'article');
    // Compares titles instead of a count, so that a failure names the articles without a body.
    expect(articles.filter(({ articleBody }) => !articleBody).map((lesson) => lesson.title)).toEqual([]);
  }
  for (const { title, location, startsAt, endsAt, tickets } of activities.all) {
    expect(location, title).not.toBe('');
    expect(Date.parse(endsAt), title).toBeGreaterThan(Date.parse(startsAt));
    expect(
      tickets.every(({ capacity, priceMinor }) => capacity > 0 && priceMinor >= 0),
      title,
    ).toBe(true);
    // `every` is true for an empty list, so the check above would pass for an activity without
    // tickets.
    expect(tickets, title).not.toEqual([]);
  }
});

test('no two records share an id, and the plaza shows newer ones first', () => {
  const ids = [...posts.all, ...courses.all, ...activities.all, ...accounts.all].map(({ id }) => id);
  expect(new Set(ids).size).toBe(ids.length);
  const times = plaza.all.map(({ approvedAt }) => approvedAt);
  expect(times).toEqual([...times].sort().reverse());
  expect(times.length).toBeGreaterThan(300);
});

test('whoever comes later finds no past of their own, however late it is made', () => {
  const { world: later } = createSandbox();
  const { id } = later.accounts.register('13900009999', null);
  for (const { members } of later.communities.all)
    members.push({ accountId: id, role: 'member', capabilities: [] });
  // Accounts and communities rightly hold the newcomer by now, so they count as seen and the
  // search doesn't enter them. The set also ends cycles between records. An object that several
  // parts share is searched once, so only the first part to reach it is reported.
  const seen = new Set<unknown>([later.accounts, later.communities, ...later.communities.all]);
  const knows = (thing: unknown): boolean => {
    if (typeof thing !== 'object' || thing === null) return thing === id;
    if (seen.has(thing)) return false;
    seen.add(thing);
    const inside = thing instanceof Map || thing instanceof Set ? [...thing].flat() : Object.values(thing);
    return inside.some(knows);
  };
  // The parts are getters that aren't enumerable, so `Object.keys` would miss them. Reading
  // `later[part]` makes a part that nobody has asked for yet, which is how it comes to be made
  // after the newcomer joined. The count below keeps an empty list from passing.
  const parts = Object.getOwnPropertyNames(later) as (keyof typeof later)[];
  expect(parts.filter((part) => knows(later[part]))).toEqual([]);
  expect(parts.length).toBeGreaterThan(30);
});
