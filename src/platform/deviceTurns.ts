import { createKeyedTurns } from './keyedTurns';

/** Runs the tasks of one name one after the other on the whole device. On a phone, the app is one process. */
export const inDeviceTurn = createKeyedTurns();
