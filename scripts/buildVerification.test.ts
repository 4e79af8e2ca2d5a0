/*
 * Makes the carried texts again in memory and compares each with its file on disk, naming the
 * stale one.
 */
import { readFile } from 'node:fs/promises';

import { expect, test } from 'vitest';

import { buildVerification } from './buildVerification';

test('the carried texts fit what they are made from', async () => {
  for (const [file, text] of await buildVerification()) {
    const fresh = (await readFile(file, 'utf8')) === text;
    expect(fresh, `${file} is stale: run 'npx tsx scripts/buildVerification.ts'`).toBe(true);
  }
});
