import { execFileSync } from 'node:child_process';
import path from 'node:path';

import { expect, test } from 'vitest';

/** The mark under which Metro keeps what it has built for this platform. */
function markFor(api: string): string {
  const env = { ...process.env, EXPO_PUBLIC_PRODUCTION_API_BASE: api };
  const print = "console.log(require('./metro.config.js').cacheVersion)";
  const cwd = path.join(import.meta.dirname, '..');
  return execFileSync(process.execPath, ['-e', print], { cwd, env, encoding: 'utf8' });
}

test("no build takes up what was built with another platform's address", () => {
  expect(markFor('https://one.example')).not.toBe(markFor('https://two.example'));
});
