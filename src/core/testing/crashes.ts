import { expect, vi } from 'vitest';

import { createSandbox, type Sandbox } from '../../../sandbox/sandbox';
import type { Account } from '../../../sandbox/world/accounts';
import type { StoredValues } from '../../platform/secureStore.node';

export interface Life {
  sandbox: Sandbox;
  account: Account;
  token: string;
}

/**
 * What the member finds after a restart: no trace of the write, a record that is clearly pending, or the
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
}

/** Makes the asynchronous functions of a port steps of the life: the app may die after each. */
export type Guard = <Port extends object>(port: Port) => Port;

interface Step {
  name: string;
  kind: 'storage' | 'request';
}

/**
 * Kills the app after each change of its storage and each request of a write in turn, starts it again on the
 * same storage, with and without a connection, and checks what it finds there. A member who doesn't find
 * the write settled tries it once more.
 */
export async function surviveCrashes(scene: CrashScene): Promise<void> {
  const pauses = skipPauses();
  try {
    for (const connection of ['online', 'offline'] as const) {
      let stopAfter = 1;
      while (await crashes(scene, stopAfter, connection)) stopAfter++;
    }
  } finally {
    pauses.mockRestore();
  }
}

/** Answers false when the write has no such step, so that it ran to its end. */
async function crashes(scene: CrashScene, stopAfter: number, connection: 'online' | 'offline') {
  const sandbox = scene.sandbox?.() ?? createSandbox();
  const account = sandbox.world.accounts.lin;
  const life = { sandbox, account, token: sandbox.world.sessions.open(account) };
  const stored: StoredValues = new Map();
  const start = (options?: Parameters<typeof startLife>[3]) => startLife(scene, sandbox, stored, options);
  await start();
  await (await import('../session/sessionStorage')).saveAccessToken(life.token);

  let effectAt = Infinity;
  const { steps, death } = await start({
    isLast: ({ length }) => {
      if (scene.effects(sandbox) > 0) effectAt = Math.min(effectAt, length);
      return length === stopAfter;
    },
  });
  const killed = await Promise.race([scene.write(life).then(() => false), death]);
  const place = killed ? `killed after step ${stopAfter}, ${steps.at(-1)!.name}` : 'after the whole write';
  if (!killed) expect(scene.effects(sandbox), `effects ${place}`).toBe(1);

  await start({ offline: connection === 'offline' });
  const found = await scene.restart(life).catch((error: unknown) => {
    if (connection === 'online') throw error;
    return 'pending' as const;
  });
  const effects = scene.effects(sandbox);
  if (found === 'done') expect(effects, `effects of a write that is 'done', ${place}`).toBe(1);
  // A record may only be gone when it was removed in the knowledge of the effect.
  const settledBefore = steps.slice(effectAt).some(({ kind }) => kind === 'storage');
  if (found === 'nothing' && !settledBefore) {
    expect(effects, `effects that the phone knows nothing of, ${place}`).toBe(0);
  }
  if (found === 'pending') {
    await start();
    await scene.write(life).catch(() => undefined);
  }
  expect(scene.effects(sandbox), `effects when tried again ${connection}, ${place}`).toBeLessThanOrEqual(1);
  return killed;
}

/** Pauses before a retry would make up most of the time. Longer ones are limits and stay. */
function skipPauses() {
  const setTimer = globalThis.setTimeout;
  return vi
    .spyOn(globalThis, 'setTimeout')
    .mockImplementation(((callback: () => void, ms = 0) =>
      setTimer(callback, ms > 2000 ? ms : 0)) as typeof setTimeout);
}

/** Loads the app's code afresh, on new ports over the same stored data. */
async function startLife(
  scene: CrashScene,
  sandbox: Sandbox,
  stored: StoredValues,
  { isLast = () => false, offline = false }: { isLast?(steps: Step[]): boolean; offline?: boolean } = {},
) {
  const steps: Step[] = [];
  let dead = false;
  let die = (_: true) => {};
  const death = new Promise<true>((resolve) => (die = resolve));
  // Whoever waits for a dead app's call waits for ever: no `catch` may run that a killed app never reaches.
  const never = new Promise<never>(() => {});

  async function run<T>(step: Step | null, call: () => T | Promise<T>): Promise<T> {
    if (dead) return never;
    try {
      return await call();
    } finally {
      if (step && !dead) {
        steps.push(step);
        if (isLast(steps)) {
          dead = true;
          die(true);
        }
      }
      if (dead) await never;
    }
  }

  vi.resetModules();
  const [{ createMemoryStore, setSecureStore }, { setHttpTransport }] = await Promise.all([
    import('../../platform/secureStore.node'),
    import('../../platform/http.node'),
  ]);
  const store = createMemoryStore(stored);
  const change = (name: string): Step => ({ name, kind: 'storage' });
  setSecureStore({
    read: (key) => run(null, () => store.read(key)),
    write: (key, value) => run(change(`writing ${key}`), () => store.write(key, value)),
    remove: (key) => run(change(`removing ${key}`), () => store.remove(key)),
  });
  setHttpTransport((request) => {
    const name = `${request.method} ${new URL(request.url).pathname}`;
    return run({ name, kind: 'request' }, () => {
      if (offline) throw new TypeError('fetch failed');
      return sandbox.handle(request);
    });
  });
  await scene.ports?.((port) => {
    const guarded = Object.entries(port).map(([name, value]) => [
      name,
      typeof value === 'function'
        ? (...given: unknown[]) => run(change(name), () => value.apply(port, given) as unknown)
        : value,
    ]);
    return Object.fromEntries(guarded) as typeof port;
  });
  return { steps, death };
}
