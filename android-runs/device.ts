import { setImmediate as nextTurn } from 'node:timers/promises';

import type { Sandbox } from '../sandbox/sandbox';
import type { Place } from '../scripts/places';
import type { AppState } from '../src/platform/ports';
import { createEngine } from './engine';

/** In points, with the system's bars drawn over the app. */
export const SCREEN = { width: 390, height: 844, scale: 3 };
export const INSETS = { top: 24, bottom: 48, left: 0, right: 0 };

/** What outlives the app. */
export interface Disk {
  /** What the Keystore's key opens. */
  vault: Map<string, string>;
  files: Map<string, Uint8Array>;
  folders: Set<string>;
  /** How many bytes of a file still fit. Without a number, all do. At 0, the vault can't be stored either. */
  free?: number;
}

export const emptyDisk = (): Disk => ({ vault: new Map(), files: new Map(), folders: new Set() });

export interface Start {
  sandbox: Sandbox;
  disk: Disk;
  /** The link, or the data of the notification, whose tap started the app, or brought back one that Android had ended. */
  launchUrl?: string;
  launchTap?: object;
  /** What the member chooses in the document picker. Without any, they close it. */
  picks?: Place['picks'];
  /** Whether those lie with an app that streams them, such as a cloud's. */
  isCloud?: boolean;
  /** The photos that they choose in the other picker, as the album has them. */
  photos?: readonly { name: string; mimeType: string; size: number }[];
  /** The folder that the member chooses to save in. Without one, they close that picker. */
  folder?: string;
}

export type Device = ReturnType<typeof createDevice>;

/** What all of the faked native side shares during one life of the app. */
export function createDevice(start: Start) {
  const faults = new Set<string>();
  const engine = createEngine((error) => faults.add(`crash: ${stackOf(error)}`));
  let atWork = 0;
  let lastChange = performance.now();
  const changed = () => void (lastChange = performance.now());
  const callable = new Map<string, () => { emit(name: string, event: unknown): void }>();

  /** Hands the app an event of the system. */
  const emit = (name: string, event: unknown = {}): void =>
    engine.enter(() => callable.get('RCTDeviceEventEmitter')?.().emit(name, event));

  let isAway = false;
  function setAppState(state: AppState): void {
    isAway = state === 'background';
    if (isAway) engine.pauseTimers(true);
    emit('appStateDidChange', { app_state: state });
    // The app hears of its return before its timers go on.
    engine.after(16, () => isAway || engine.pauseTimers(false));
  }

  /** A native function that answers with a promise: never at once, and never to an app that has ended. */
  const later =
    <Given extends unknown[], Answer>(work: (...given: Given) => Answer) =>
    async (...given: Given): Promise<Awaited<Answer>> => {
      atWork += 1;
      try {
        await nextTurn();
        return await work(...given);
      } catch (error) {
        throw engine.error(error instanceof Error ? error.message : String(error));
      } finally {
        atWork -= 1;
        changed();
        if (!engine.isAlive()) await new Promise(() => {});
      }
    };

  return {
    ...start,
    engine,
    callable,
    emit,
    setAppState,
    later,
    /** The same for one of the system's sheets. The app is in the background, and has the answer before it's back. */
    inSheet: <Given extends unknown[], Answer>(work: (...given: Given) => Answer) =>
      later(async (...given: Given) => {
        setAppState('background');
        await nextTurn();
        try {
          return await work(...given);
        } finally {
          engine.after(0, () => setAppState('active'));
        }
      }),
    /** Whatever a phone would have warned of, dropped or crashed on. */
    faults,
    /** What the app has asked of the system: 'exit', 'open https://…'. */
    asked: [] as string[],
    /** What keeps the screen from going dark. */
    keepingScreenOn: new Set<string>(),
    changed,
    quietFor: () => (atWork ? 0 : performance.now() - lastChange),
  };
}

const stackOf = (error: unknown) =>
  String(Reflect.get(Object(error), 'stack') ?? error)
    .split('\n', 6)
    .join('\n');
