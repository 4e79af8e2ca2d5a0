import { expect, vi } from 'vitest';

import { createSandbox, type Sandbox } from '../../../sandbox/sandbox';
import type { Account } from '../../../sandbox/world/accounts';
import { createMemoryStore, type StoredValues } from '../../platform/secureStore.node';
import { createSessionStorage } from '../session/createSessionStorage';
import {
  type Guard,
  type Mishap,
  startTroubledPhone,
  type Step,
  type StepKind,
  type Troubles,
} from './troubledPhone';

export interface Life {
  sandbox: Sandbox;
  account: Account;
  token: string;
}

/**
 * What the member finds after a restart: no trace of the write or its refusal, a record that is clearly pending, or the
 * word that it's done.
 */
export type Found = 'nothing' | 'pending' | 'done';

export interface CrashScene {
  /** The write as the app makes it. It loads its code with `import()`, so that each life has it afresh. */
  write(life: Life): Promise<unknown>;
  /** What the app does by itself when it starts again, with `import()` too. */
  restart(life: Life): Promise<Found>;
  /** How often the server did what the write asks for. */
  effects(sandbox: Sandbox): number;
  /** A sandbox prepared for the scene, new at each call; the usual one when absent. */
  sandbox?(): Sandbox;
  /** Puts further ports that keep data in place, each wrapped in `guard`; called once in each life. */
  ports?(guard: Guard): void | Promise<void>;
  /** Storage keys and port functions that are no journal, so that no request has to wait for them. */
  notJournal?: RegExp;
}

/** Nobody is killed after a read or a question: that leaves what the step before has left. */
const MISHAPS: Record<StepKind, Mishap[]> = {
  read: ['a failure of'],
  change: ['killed after', 'a failure of'],
  question: ['a refusal of'],
  command: ['killed after', 'a refusal of', 'the loss of', 'a lost reply to', 'a gateway timeout after'],
};

/**
 * Runs a write on slow storage, once undisturbed and once for each thing that can go wrong at each of its
 * steps. Then it starts the app again on the same storage, with and without a connection, and checks what it
 * finds there. A member who doesn't find the write settled tries it again.
 */
export async function surviveCrashes(scene: CrashScene): Promise<void> {
  const pauses = skipPauses();
  const examined = new Set<string>();

  async function examine(trouble?: Trouble): Promise<Step[]> {
    const remains = await write(scene, trouble);
    // Many mishaps leave the same behind, and loading the app is what takes the time.
    if (!examined.has(remains.summary)) {
      examined.add(remains.summary);
      const { usedNetwork } = await restart(scene, remains, 'online');
      if (usedNetwork) await restart(scene, await write(scene, trouble), 'offline');
    }
    return remains.steps;
  }

  try {
    for (const [at, { kind }] of (await examine()).entries()) {
      for (const mishap of MISHAPS[kind]) await examine({ at, kind, mishap });
    }
  } finally {
    pauses.mockRestore();
  }
}

interface Trouble {
  at: number;
  kind: StepKind;
  mishap: Mishap;
}

const isRequest = ({ kind }: Step) => kind === 'question' || kind === 'command';
/** The session is read before requests, and is no part of any journal. */
const readsSession = ({ name }: Step, sessionKeys: string[]) =>
  sessionKeys.some((key) => name === `reading ${key}`);
const IDS_AND_TIMES = /[\da-f]{8}-[\da-f-]{27}|\d{4}-\d\d-\d\dT[\d:.]+Z/g;

/** The first life of the app, and what remains of it. */
async function write(scene: CrashScene, trouble?: Trouble) {
  const sandbox = scene.sandbox?.() ?? createSandbox();
  const account = sandbox.world.accounts.lin;
  const life = { sandbox, account, token: sandbox.world.sessions.open(account) };
  const stored: StoredValues = new Map();
  await createSessionStorage(createMemoryStore(stored)).saveAccessToken(life.token);
  const sessionKeys = [...stored.keys()];

  const steps: Step[] = [];
  const unsaved = new Set<Step>();
  const hasty: string[] = [];
  let heardOfEffect = false;
  let settled = false;
  const phone = await start(scene, sandbox, stored, {
    before(step) {
      if (step.kind === 'command') for (const { name } of unsaved) hasty.push(`${step.name} before ${name}`);
      if (step.kind === 'change' && !scene.notJournal?.test(step.name)) unsaved.add(step);
      const at = steps.push(step) - 1;
      return at === trouble?.at && step.kind === trouble.kind ? trouble.mishap : undefined;
    },
    after(step) {
      if (isRequest(step) && !step.mishap && scene.effects(sandbox) > 0) heardOfEffect = true;
      if (step.kind !== 'change' || !step.arrived) return;
      settled ||= heardOfEffect;
      // A change that failed is made good by doing it again.
      for (const one of unsaved)
        if (one === step || (one.mishap && one.name === step.name)) unsaved.delete(one);
    },
  });
  const writing = scene.write(life);
  await Promise.race([trouble ? writing.catch(() => undefined) : writing, phone.death]);
  phone.kill();

  const hit = steps.find(({ mishap }) => mishap);
  const place = hit ? `${hit.mishap} ${hit.name} (step ${steps.indexOf(hit) + 1})` : 'undisturbed';
  const effects = scene.effects(sandbox);
  expect(hasty, `requests that left before their record was stored, ${place}`).toEqual([]);
  if (trouble) expect(effects, `effects, ${place}`).toBeLessThanOrEqual(1);
  else expect(effects, `effects, ${place}`).toBe(1);

  const done = steps.filter(({ kind, arrived }) => arrived && (kind === 'change' || kind === 'command'));
  const summary = JSON.stringify([
    done.map(({ name }) => name),
    [...stored].slice(sessionKeys.length),
    effects,
    settled,
  ]);
  return { life, stored, sessionKeys, steps, place, settled, summary: summary.replace(IDS_AND_TIMES, '') };
}

/** The second life, on what the first has left. */
async function restart(
  scene: CrashScene,
  { life, stored, sessionKeys, place, settled }: Awaited<ReturnType<typeof write>>,
  connection: 'online' | 'offline',
) {
  let state: typeof connection | 'unreadable' = connection;
  let requests = 0;
  const phone = await start(scene, life.sandbox, stored, {
    before(step) {
      if (isRequest(step)) requests++;
      if (state === 'offline' && isRequest(step)) return 'the loss of';
      const unreadable = state === 'unreadable' && step.kind === 'read' && !readsSession(step, sessionKeys);
      return unreadable ? 'a failure of' : undefined;
    },
  });
  const effects = () => scene.effects(life.sandbox);

  const found = await scene.restart(life).catch((cause: unknown) => {
    if (connection === 'online') throw new Error(`The restart failed, ${place}`, { cause });
    return 'pending' as const;
  });
  const usedNetwork = requests > 0;
  if (found === 'done') expect(effects(), `effects of a write that is 'done', ${place}`).toBe(1);
  // A record may only be gone when it was removed in the knowledge of the effect.
  if (found === 'nothing' && !settled)
    expect(effects(), `effects that the phone knows nothing of, ${place}`).toBe(0);
  expect(effects(), `effects after a restart ${connection}, ${place}`).toBeLessThanOrEqual(1);

  if (found === 'pending') {
    for (state of ['unreadable', 'online'] as const) {
      await scene.write(life).catch(() => undefined);
      const how = state === 'unreadable' ? 'on unreadable storage' : `after a restart ${connection}`;
      expect(effects(), `effects when tried again ${how}, ${place}`).toBeLessThanOrEqual(1);
    }
  }
  phone.kill();
  return { usedNetwork };
}

async function start(scene: CrashScene, sandbox: Sandbox, stored: StoredValues, troubles: Troubles) {
  const phone = await startTroubledPhone(sandbox, stored, troubles);
  await scene.ports?.(phone.guard);
  return phone;
}

/** Pauses before a retry would make up most of the time. Longer ones are limits and stay. */
function skipPauses() {
  const setTimer = globalThis.setTimeout;
  return vi
    .spyOn(globalThis, 'setTimeout')
    .mockImplementation(((callback: () => void, ms = 0) =>
      setTimer(callback, ms > 2000 ? ms : 0)) as typeof setTimeout);
}
