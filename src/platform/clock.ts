import type { Clock } from './ports';

export const systemClock: Clock = {
  // oxlint-disable-next-line no-restricted-properties
  now: () => Date.now(),
  setTimeout: (callback, ms) => setTimeout(callback, ms),
  clearTimeout: (handle) => clearTimeout(handle as ReturnType<typeof setTimeout>),
};
