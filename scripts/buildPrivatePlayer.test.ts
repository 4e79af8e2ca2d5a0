/*
 * Makes the player's script again in memory and compares it with the generated file on disk,
 * character for character, without writing anything.
 */
import { readFile } from 'node:fs/promises';

import { expect, test } from 'vitest';

import { buildPrivatePlayer, PLAYER_PAGE_FILE } from './buildPrivatePlayer';

test("the player's carried script fits what it is made from", async () => {
  const fresh = (await readFile(PLAYER_PAGE_FILE, 'utf8')) === (await buildPrivatePlayer());
  expect(fresh, "It's stale: run 'npx tsx scripts/buildPrivatePlayer.ts'").toBe(true);
});
