/*
 * Compares the README's table with a new sandbox: a row's phone must belong to the person it
 * names, and a named owner must own that community.
 */
import { readFileSync } from 'node:fs';

import { expect, test } from 'vitest';

import { createSandbox } from './sandbox';
import { ownedCommunities } from './world/communities';

// Most numbers follow from the order of people.txt, so a new line there can move them.
test("the README's numbers belong to the people whom it names", () => {
  const { world } = createSandbox();
  const { accounts } = world;
  const readme = readFileSync(new URL('../README.md', import.meta.url), 'utf8');
  const rows = [...readme.matchAll(/^\| (\d{11}) +\| ([^,]+), (?:owner of (\S+))?/gm)];
  // Without this, a table that the pattern no longer matches would pass with nothing compared.
  expect(rows).not.toEqual([]);
  expect(rows.map(([, phone = '']) => accounts.byPhone(phone)?.nickname)).toEqual(rows.map((row) => row[2]));
  for (const [, , name = '', community] of rows.filter((row) => row[3])) {
    expect(ownedCommunities(world, accounts.named(name).id).map((owned) => owned.name)).toContain(community);
  }
});
