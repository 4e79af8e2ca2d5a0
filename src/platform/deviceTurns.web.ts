import { createKeyedTurns } from './keyedTurns';

const inWindowTurn = createKeyedTurns();

/** The windows of a browser share their storage, so they take turns too wherever the browser has locks. */
export async function inDeviceTurn<T>(name: string, task: () => Promise<T>): Promise<T> {
  const locks = globalThis.navigator?.locks;
  return locks ? locks.request(name, task) : inWindowTurn(name, task);
}
