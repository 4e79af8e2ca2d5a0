import type { World } from './world';

/** Something that happens in one area and matters to others. The area where it happens exports it. */
export function createEvent<Facts>() {
  const reactions: ((facts: Facts, world: World) => void)[] = [];
  return {
    /** Call this at the top level of a file; the reaction then holds in every world. */
    on(react: (facts: Facts, world: World) => void): void {
      reactions.push(react);
    },
    /** All reactions have run when this returns. */
    emit(facts: Facts, world: World): void {
      for (const react of reactions) react(facts, world);
    },
  };
}
