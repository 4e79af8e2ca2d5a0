import { constants, createContext, runInContext, type Script } from 'node:vm';

import hermesLacks from './hermesLacks.json';

export type Engine = ReturnType<typeof createEngine>;

type Factory = (...given: unknown[]) => void;
type Define = (factory: Factory, id: number, ...rest: unknown[]) => void;

const REMOVE_BUILT_INS = `
  const iterators = Object.getPrototypeOf(Object.getPrototypeOf([].values()));
  for (const helper of Object.getOwnPropertyNames(iterators)) delete iterators[helper];
  for (const name of ${JSON.stringify([...hermesLacks, 'console'])}) {
    const steps = name.split('.');
    const last = steps.pop();
    delete steps.reduce((owner, step) => owner?.[step], globalThis)?.[last];
  }`;

/** The language and its timers, less what Hermes lacks. URL, fetch and the like come with the bundle. */
export function createEngine(fault: (error: unknown) => void) {
  const global = createContext(constants.DONT_CONTEXTIFY);
  runInContext(`{${REMOVE_BUILT_INS}}`, global);
  const timers = new Map<number, NodeJS.Timeout>();
  /** What is due while the app is in the background, where React Native's timers stand still. */
  const overdue = new Map<number, () => void>();
  let isPaused = false;
  const modulesRun = new Set<number>();
  let lastTimer = 0;
  let alive = true;

  /** Calls into the app. What it throws would have closed it on a phone. */
  function enter(call: () => void): void {
    try {
      if (alive) call();
    } catch (error) {
      fault(error);
    }
  }

  function clear(id: number): void {
    clearTimeout(timers.get(id));
    timers.delete(id);
    overdue.delete(id);
  }

  const timer =
    (repeats: boolean) =>
    (run: Factory, ms = 0, ...given: unknown[]): number => {
      const id = ++lastTimer;
      const fire = () => {
        if (isPaused) return void overdue.set(id, fire);
        if (!repeats) timers.delete(id);
        enter(() => run(...given));
      };
      if (alive) timers.set(id, repeats ? setInterval(fire, ms) : setTimeout(fire, ms));
      return id;
    };
  const once = timer(false);

  /** The app's `instanceof` knows only its own classes, so bytes and errors are made anew for it. */
  const bytes = (from: Uint8Array): Uint8Array => new global.Uint8Array(from);
  const error = (message: string): Error => new global.Error(message);

  // Metro's runtime installs `__d`, with which the bundle then hands over each module.
  let define: Define | undefined;
  const defineWatched: Define = (factory, id, ...rest) => {
    const watched: Factory = (...given) => {
      modulesRun.add(id);
      factory(...given);
    };
    define?.(watched, id, ...rest);
  };
  Object.defineProperty(global, '__d', {
    get: () => define && defineWatched,
    set(metros: Define) {
      define = metros;
    },
  });

  Object.assign(global, {
    global,
    window: global,
    HermesInternal: { hasPromise: () => true, enablePromiseRejectionTracker() {} },
    TextEncoder: class {
      encode = (text = '') => bytes(Buffer.from(text));
    },
    atob,
    btoa,
    setTimeout: once,
    setInterval: timer(true),
    requestAnimationFrame: (run: Factory) => once(() => run(performance.now()), 16),
    clearTimeout: clear,
    clearInterval: clear,
    cancelAnimationFrame: clear,
  });

  return {
    global,
    /** Metro's numbers of the modules that have run so far. */
    modulesRun,
    bytes,
    error,
    enter,
    /** For the phone itself, which goes on while the app's timers don't. */
    after: (ms: number, run: () => void) => void setTimeout(() => enter(run), ms),
    pauseTimers(paused: boolean): void {
      isPaused = paused;
      if (paused) return;
      const due = [...overdue];
      overdue.clear();
      for (const [, fire] of due) fire();
    },
    run: (script: Script) => void script.runInContext(global),
    isAlive: () => alive,
    stop(): void {
      alive = false;
      timers.forEach((handle) => clearTimeout(handle));
    },
  };
}
