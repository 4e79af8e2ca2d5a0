/*
 * Keeps purchase tasks from overlapping by means of a single holder, whose captured check tells
 * whether its session still lasts.
 */
import { fault } from '../../../core/ensure';
import { type Check, passes } from '../storeValues';

export const sessionChanged = fault('IOS_PURCHASE_SESSION_CHANGED');
export const inProgress = fault('IOS_PURCHASE_OPERATION_IN_PROGRESS');

/** One purchase operation at a time. One whose session has ended holds nobody up. */
export function createPurchaseLock(capture: () => Check) {
  let holder: { assert: Check } | null = null;
  return async function run(task: () => Promise<unknown>, quietIfBusy = false): Promise<void> {
    if (holder && passes(holder.assert)) {
      if (quietIfBusy) return;
      throw inProgress();
    }
    const own = { assert: capture() };
    own.assert();
    holder = own;
    try {
      await task();
    } finally {
      // A later session may have taken the lock over while this task ran, and a late end mustn't
      // release it.
      if (holder === own) holder = null;
    }
  };
}
