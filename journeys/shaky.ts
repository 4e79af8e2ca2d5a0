// `SHAKY=1` before a journey shows where it counts on luck: on an order of replies, or on a quick machine.
import { setTimeout as pause } from 'node:timers/promises';

import type { Sandbox } from '../sandbox/sandbox';

export const isShaky = process.env.SHAKY === '1';

const someTime = () => pause(Math.random() ** 3 * 300);

/** Most requests and replies are quick, and a few aren't. */
export const withDelays = ({ handle, knows }: Sandbox) => ({
  knows,
  async handle(request: Request) {
    await someTime();
    return handle(request).finally(someTime);
  },
});
