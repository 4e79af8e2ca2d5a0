import { setTimeout as pause } from 'node:timers/promises';

import { createSandbox } from '../sandbox/sandbox';
import type { World } from '../sandbox/world';
import { createDice, type Dice } from './dice';
import type { AnyPlace, Driver, Held, Sight } from './driver';
import { createTroubles, type Troubles } from './troubles';
import { chooseControl, chooseText, LEADS_BACK } from './whims';

/** Longer than a request may take. A busy machine gets its number of tries as well, however long they last. */
const PATIENCE = { ms: 30_000, tries: 60 };
/** For so many steps the member waits for each result, and a walk repeats well. Later they often don't. */
export const PATIENT_STEPS = 15;
const DEEDS = { use: 80, useTwice: 8, scroll: 3, back: 3, goAway: 3, kill: 1, decide: 2 };

/**
 * One member's walk on a world of their own. The seed is a place's name and a number, 'diamonds:7'. A finding says
 * what went wrong, and the steps that led there.
 */
export async function walk<Kind extends AnyPlace>(driver: Driver<Kind>, seed: string, steps: number) {
  const story: string[] = [];
  const note = (line: string) => void story.push(line);
  const dice = createDice(seed);
  const troubles = createTroubles(seed, note);
  const sandbox = createSandbox({ between: troubles.between });
  const { world } = sandbox;
  const written = driver.placesOf(world)[seed.replace(/:\d+$/, '')];
  if (!written) throw new Error(`The seed '${seed}' names no place.`);
  const place = withAnyMember(written, world, dice);
  note(`as ${place.as === null ? 'a stranger' : (place.as ?? world.accounts.lin).nickname}`);
  world.cashier.next = Array.from({ length: steps * 2 }, () => dice.pick(['pay', 'pay', 'cancel', 'refuse']));
  Object.assign(world.verification.work, { challengeCount: 1, challengeDifficulty: 1 });

  let phone: Held | undefined;
  try {
    phone = await driver.open(sandbox, place);
    const member = createMember(phone, troubles, world, note);
    troubles.isCalm = false;
    for (let step = 0; step < steps; step++) await member.act(step, createDice(seed, step));
    troubles.isCalm = true;
    await member.leave();
    return { finding: null, story };
  } catch (error) {
    const again = `npm run random -- ${driver.name} ${seed} --steps ${steps}`;
    return { finding: [`✗ ${String(error)}`, again, ...story].join('\n  '), story };
  } finally {
    await phone?.close();
  }
}

/** A place's steps are written for its own account. Without steps, an owner, admin or member may come too. */
function withAnyMember<Kind extends AnyPlace>(place: Kind, { accounts }: World, dice: Dice): Kind {
  if (place.steps || place.as === null || dice.chance(0.5)) return place;
  return { ...place, shows: /./, as: dice.pick([accounts.lin, accounts.named('沈砚秋'), accounts.zhou]) };
}

function createMember(phone: Held, troubles: Troubles, world: World, note: (line: string) => void) {
  const tried = new Set<string>();

  async function restart(): Promise<void> {
    note('the app starts anew');
    troubles.killed();
    await phone.restart();
  }

  /** Every look judges three things: errors, writes and whether there is anything to see. */
  async function look(): Promise<Sight> {
    for (const isPatient = patience(); ; await pause(100)) {
      if (troubles.isKillDue) await restart();
      const sight = await phone.look();
      // A screen that can't draw a damaged reply may say so in its place.
      const error = phone.takeErrors().find(({ isCaught }) => !(isCaught && troubles.hasDamaged));
      if (error) throw new Error(`Uncaught: ${error.text}`);
      if (troubles.doneTwice.length) throw new Error(`Done twice: ${troubles.doneTwice.join(', ')}`);
      if (sight.hasWords || sight.isOut) return sight;
      if (!isPatient()) throw new Error('A blank screen');
    }
  }

  async function work({ controls }: Sight, dice: Dice, twice: boolean): Promise<void> {
    const index = chooseControl(controls, tried, dice);
    const { name, text } = controls[index]!;
    tried.add(name);
    if (text !== undefined) {
      const typed = chooseText(name, dice);
      note(`type '${typed.slice(0, 30)}' into '${name}'`);
      return phone.type(index, typed);
    }
    note(`tap '${name}'${twice ? ' twice' : ''}`);
    const tap = () => {
      troubles.pressed(name);
      return phone.tap(index);
    };
    await tap();
    if (twice && (await phone.look()).controls[index]?.name === name) await tap();
  }

  return {
    async act(step: number, dice: Dice): Promise<void> {
      const sight = await look();
      const [deed] = dice.weighted(Object.entries(DEEDS), ([, weight]) => weight);
      if (deed === 'kill' || (sight.isOut && !sight.controls.length)) await restart();
      else if (deed.startsWith('use') && sight.controls.length) await work(sight, dice, deed === 'useTwice');
      else if (deed === 'decide' && world.later.waiting[0]) {
        const [{ name }, verdict] = [world.later.waiting[0], dice.pick(['approved', 'rejected'] as const)];
        note(`the ${name} is ${verdict}`);
        world.later.decide(name, verdict);
      } else {
        const move = deed === 'back' || deed === 'goAway' ? deed : 'scroll';
        note(move);
        await phone[move]();
      }
      if (step < PATIENT_STEPS || dice.chance(0.7)) await Promise.race([phone.rest(), troubles.killDue]);
    },

    /**
     * With the back button and whatever the screens offer for it. The plaza's tab counts too: from a screen that
     * a link has opened, the back button is meant to swing between it and its parent.
     */
    async leave(): Promise<void> {
      note('looks for the way out');
      const dice = createDice('out');
      for (let turn = 0, isPatient = patience(); ; turn++) {
        const { controls, isCovered, isOut } = await look();
        if (isOut) return;
        if (!isPatient()) throw new Error(`No way out of: ${controls.map(({ name }) => name).join(' | ')}`);
        const exits = controls.filter(({ name, isInBars }) =>
          isInBars ? name === '广场' : LEADS_BACK.test(name),
        );
        const offers = isCovered && !exits.length ? controls : exits;
        const giveUp = exits.find(({ name }) => isCovered && /放弃|离开/.test(name));
        if (giveUp) await phone.tap(controls.indexOf(giveUp));
        else if (offers.length && turn > 3 && dice.chance(0.4))
          await phone.tap(controls.indexOf(dice.pick(offers)));
        else await phone.back();
        await phone.rest();
      }
    },
  };
}

function patience(): () => boolean {
  const end = Date.now() + PATIENCE.ms;
  let tries = 0;
  return () => ++tries < PATIENCE.tries || Date.now() < end;
}
