import { expect, test } from 'vitest';

import { createSandbox } from '../sandbox/sandbox';
import { createDice } from './dice';
import type { AnyPlace, Driver } from './driver';
import { PATIENT_STEPS, walk } from './walk';

/** What `npm run random` asks for, in the setting RANDOM_RUN. */
export interface Run {
  /** Seeds, and names of places to stay at. Without any, all places come in turn. */
  wanted: string[];
  number: number;
  minutes: number;
  steps: number;
}

const WALK_LIMIT_MS = 300_000;

/** A test for each of the fixed seeds, or else the run that `npm run random` asks for. */
export function testWalks<Kind extends AnyPlace>(driver: Driver<Kind>, fixedSeeds: string[]): void {
  if (!process.env.RANDOM_RUN) {
    test.for(fixedSeeds)('a random member walks from %s', { timeout: WALK_LIMIT_MS }, async (seed) => {
      const { finding } = await walk(driver, seed, PATIENT_STEPS);
      if (finding) expect.fail(finding);
    });
    return;
  }
  const run: Run = JSON.parse(process.env.RANDOM_RUN);
  test('random members find nothing', { timeout: 0 }, async () => {
    let [walks, findings] = [0, 0];
    for (const seed of seedsOf(run, Object.keys(driver.placesOf(createSandbox().world)))) {
      const { finding, story } = await walk(driver, seed, run.steps);
      walks += 1;
      if (finding) findings += 1;
      const told = run.wanted.includes(seed) ? story : [];
      console.log(finding ?? [`✓ ${driver.name} ${seed}`, ...told].join('\n  '));
    }
    console.log(`${driver.name}: ${walks} walks of ${run.steps} steps, ${findings} findings`);
    expect(findings).toBe(0);
  });
}

function* seedsOf({ wanted, number, minutes }: Run, places: string[]): Iterable<string> {
  const end = Date.now() + minutes * 60_000;
  yield* wanted.filter((word) => word.includes(':'));
  const chosen = places.filter(
    (name) => !wanted.length || wanted.some((word) => `${name}-`.startsWith(`${word}-`)),
  );
  for (let round = number; chosen.length; round++) {
    const dice = createDice(round);
    for (const left = [...chosen]; left.length;) {
      if (Date.now() > end) return;
      yield `${left.splice(left.indexOf(dice.pick(left)), 1)[0]}:${round}`;
    }
  }
}
