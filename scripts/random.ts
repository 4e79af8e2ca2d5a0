// `npm run random`: members who tap and type at random while things go wrong, on both phones side by side.
//   npm run random -- --minutes 10            all places in turn; `--number 7` repeats an earlier run's choice
//   npm run random -- browser ios-money       one phone, and only these places
//   npm run random -- android diamonds:7      the walk of one seed again
import { spawnSync } from 'node:child_process';
import { randomInt } from 'node:crypto';
import { parseArgs } from 'node:util';

import type { Run } from '../random/testWalks';

const PHONES = {
  android: ['--project=android', 'android-runs/random.test.ts'],
  browser: ['--project=journeys', 'journeys/random.test.ts'],
};

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    minutes: { type: 'string', default: '10' },
    steps: { type: 'string', default: '30' },
    number: { type: 'string', default: String(randomInt(100_000)) },
  },
});
const named = Object.entries(PHONES).flatMap(([phone, tests]) => (positionals.includes(phone) ? tests : []));
const run: Run = {
  wanted: positionals.filter((word) => !(word in PHONES)),
  number: Number(values.number),
  minutes: Number(values.minutes),
  steps: Number(values.steps),
};
const projects = named.length ? named : Object.values(PHONES).flat();
const { status } = spawnSync(
  'npx',
  ['--no-install', 'vitest', 'run', '--disableConsoleIntercept', ...projects],
  {
    env: { ...process.env, RANDOM_RUN: JSON.stringify(run) },
    shell: process.platform === 'win32',
    stdio: 'inherit',
  },
);
process.exitCode = status ?? 1;
