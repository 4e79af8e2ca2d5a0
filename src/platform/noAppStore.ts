/*
 * Answers for a build without a store: connecting does nothing, and whatever is asked is rejected
 * with one message.
 */
import type { AppStore } from './ports';

const refuse = () => Promise.reject(new Error('This build has no store.'));

/** A store that never connects. */
export const noAppStore: AppStore = {
  connect: () => () => {},
  products: refuse,
  request: refuse,
  finish: refuse,
  available: refuse,
  unfinished: refuse,
};
