import { systemClock } from '../platform/clock';

/** A pause in long work, in which the screen can draw and take a press. */
export const letScreenDraw = (): Promise<void> =>
  new Promise((resolve) => systemClock.setTimeout(resolve, 0));
