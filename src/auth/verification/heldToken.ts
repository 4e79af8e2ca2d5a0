import type { Clock } from '../../platform/ports';

/** Keeps the token that a gate has reported, and says when it is too old to be sent. */
export function createHeldToken(clock: Clock) {
  let held: { token: string; timer: unknown } | null = null;

  function drop(): void {
    if (held) clock.clearTimeout(held.timer);
    held = null;
  }

  return {
    hold(token: string, expiresInSeconds: number, onExpired: () => void): void {
      drop();
      const expire = () => {
        held = null;
        onExpired();
      };
      // A little early: the request that carries it takes a moment.
      held = { token, timer: clock.setTimeout(expire, Math.max(1, expiresInSeconds - 5) * 1000) };
    },
    /** The screen has spent, cleared or replaced a token that is no longer its value. */
    keepOnly(value: string): void {
      if (held && held.token !== value) drop();
    },
    drop,
  };
}
