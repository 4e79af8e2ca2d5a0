import { setImmediate as nextTurn } from 'node:timers/promises';

import { vi } from 'vitest';

import type { Sandbox } from '../../../sandbox/sandbox';
import type { StoredValues } from '../../platform/secureStore.node';

/** A 'read' and a 'change' go to the phone's storage, a 'question' and a 'command' to the server. */
export type StepKind = 'read' | 'change' | 'question' | 'command';

export type Mishap =
  | 'killed after'
  | 'a failure of'
  | 'a refusal of'
  | 'the loss of'
  | 'a lost reply to'
  | 'a gateway timeout after';

export interface Step {
  name: string;
  kind: StepKind;
  mishap?: Mishap;
  /** Whether the storage or the server has carried the step out. */
  arrived: boolean;
}

/** Makes the asynchronous functions of a port steps: reads if their name begins with "read", else changes. */
export type Guard = <Port extends object>(port: Port) => Port;

export interface Troubles {
  /** Hears of each step as it begins, and says what goes wrong with it. */
  before(step: Step): Mishap | undefined;
  after?(step: Step): void;
}

/** A change takes so many turns of the event loop that a request which doesn't wait overtakes it. */
const TURNS_OF_A_CHANGE = 20;

function failure(mishap: Mishap): Response {
  if (mishap === 'a refusal of') return Response.json({ code: 'FORBIDDEN' }, { status: 403 });
  if (mishap === 'a gateway timeout after') return new Response('', { status: 504 });
  throw mishap === 'a failure of' ? new Error('The storage failed.') : new TypeError('fetch failed');
}

/** Loads the app's code afresh, on new ports over the same stored data. */
export async function startTroubledPhone(sandbox: Sandbox, stored: StoredValues, troubles: Troubles) {
  let dead = false;
  let announceDeath = () => {};
  const death = new Promise<void>((resolve) => (announceDeath = resolve));
  // Whoever waits for a dead app's call waits for ever: no `catch` may run that a killed app never reaches.
  const never = new Promise<never>(() => {});

  function kill(): void {
    dead = true;
    announceDeath();
  }

  async function run<T>(kind: StepKind, name: string, call: () => T | Promise<T>): Promise<T> {
    if (dead) return never;
    const step: Step = { name, kind, arrived: false };
    const mishap = (step.mishap = troubles.before(step));
    if (kind === 'change') for (let turn = 0; turn < TURNS_OF_A_CHANGE; turn++) await nextTurn();
    if (dead) return never;
    try {
      // Only requests meet the mishaps that end in a reply.
      if (mishap === 'a failure of' || mishap === 'a refusal of' || mishap === 'the loss of') {
        return failure(mishap) as T;
      }
      step.arrived = true;
      const result = await call();
      return mishap && mishap !== 'killed after' ? (failure(mishap) as T) : result;
    } finally {
      if (!dead) troubles.after?.(step);
      if (mishap === 'killed after') kill();
      if (dead) await never;
    }
  }

  vi.resetModules();
  const [{ createMemoryStore, setSecureStore }, { setHttpTransport }] = await Promise.all([
    import('../../platform/secureStore.node'),
    import('../../platform/http.node'),
  ]);
  const store = createMemoryStore(stored);
  setSecureStore({
    read: (key) => run('read', `reading ${key}`, () => store.read(key)),
    write: (key, value) => run('change', `writing ${key}`, () => store.write(key, value)),
    remove: (key) => run('change', `removing ${key}`, () => store.remove(key)),
  });
  setHttpTransport((request) => {
    const { pathname } = new URL(request.url);
    // While the app waits for the cashier's answer, the member may pay.
    const onlyAsks = request.method === 'GET' && !pathname.includes('/cashier/openings/');
    return run(onlyAsks ? 'question' : 'command', `${request.method} ${pathname}`, () =>
      sandbox.handle(request),
    );
  });

  const guard: Guard = (port) => {
    const guarded = Object.entries(port).map(([name, value]) => [
      name,
      typeof value === 'function'
        ? (...given: unknown[]) =>
            run(name.startsWith('read') ? 'read' : 'change', name, () => value.apply(port, given) as unknown)
        : value,
    ]);
    return Object.fromEntries(guarded) as typeof port;
  };
  return { guard, death, kill };
}
