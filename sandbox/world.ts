import { createRegistry } from './registry';
import { timeText } from './world/time';

/**
 * The small living world that the sandbox answers from. Each file in `world/` declares its part here and
 * hands its maker to `addToWorld`. Routes change the records in place.
 */
export interface World extends Clock {}

interface Clock {
  /** The time in milliseconds; a test may hand in a clock of its own. */
  now: () => number;
  /** The time as the server writes it. */
  timestamp: () => string;
  /** When the world began. Its first records count their times from here, however late they are made. */
  startedAt: number;
}

type PartName = Exclude<keyof World, keyof Clock>;

const makers = createRegistry<(world: World) => unknown>('parts of the world');

/** The part is made when somebody first asks for it, so `make` may use any other part. */
export function addToWorld<Name extends PartName>(name: Name, make: (world: World) => World[Name]): void {
  makers.add(name, make);
}

export function createWorld(now: () => number = Date.now): World {
  const clock: Clock = { now, timestamp: () => timeText(now()), startedAt: now() };
  // The loop below gives it every part that was declared.
  const world = clock as World;
  for (const [name, make] of makers.entries()) {
    const set = (value: unknown) => Object.defineProperty(world, name, { value, writable: true });
    const get = () => {
      const part = make(world);
      set(part);
      return part;
    };
    Object.defineProperty(world, name, { configurable: true, get, set });
  }
  return world;
}
