import { readFileSync } from 'node:fs';

import { expect, test } from 'vitest';

import { createSandbox } from './sandbox';

// Most numbers follow from the order of people.txt, so a new line there can move them.
test("the README's numbers belong to the people whom it names", () => {
  const { accounts } = createSandbox().world;
  const readme = readFileSync(new URL('../README.md', import.meta.url), 'utf8');
  const rows = [...readme.matchAll(/^\| (\d{11}) +\| ([^,]+),/gm)];
  expect(rows).not.toEqual([]);
  expect(rows.map(([, phone = '']) => accounts.byPhone(phone)?.nickname)).toEqual(rows.map((row) => row[2]));
});
