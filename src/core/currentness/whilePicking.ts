import { appLifecycle } from '../../platform/appLifecycle';
import { isInForeground, untilForeground } from '../../platform/foreground';

let openPickers = 0;

export const isPicking = (): boolean => openPickers > 0;

/** Calls the listener when the app leaves, unless a picker took it there. */
export const onLeaving = (listener: () => void): (() => void) =>
  appLifecycle.onState(() => {
    if (!isInForeground() && !isPicking()) listener();
  });

/**
 * Android sends the app to the background while a picker is open. That trip ends no lease, neither of the part
 * that picks nor of the screen around it. A picker can answer or fail before the app counts as being back, so
 * its outcome waits for that.
 */
export async function whilePicking<T>(pick: () => Promise<T>): Promise<T> {
  openPickers += 1;
  try {
    return await pick();
  } finally {
    await untilForeground();
    openPickers -= 1;
  }
}
