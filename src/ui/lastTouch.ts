import { openDialog } from '../platform/dialogs';
import { untilRestart } from '../platform/untilRestart';
import { LOOK_MS } from './useSeen';

/** Longer than a request may take. */
const LONGEST_ANSWER_MS = 30_000;

let began = -Infinity;
let awaitsAnswer = false;

const age = () => Date.now() - began;

/** What the member has touched last, in any window. The sentence that comes next may be the answer to it. */
export const lastTouch = untilRestart({
  begin(): void {
    began = Date.now();
    awaitsAnswer = true;
  },
  /** The member has seen the answer, or has gone on: from now on a sentence comes by itself. */
  clear(): void {
    awaitsAnswer = false;
  },
  /** The row that was touched shows what has become of it, and the page stays there. */
  answeredInPlace: (): void => lastTouch.clear(),
  /** While a question is open, the touch has no answer yet. */
  awaitsAnswer: () => awaitsAnswer && age() < LONGEST_ANSWER_MS && !openDialog(),
  /** Calls back once the second tap of a double tap has found what the first one did still in its place. */
  afterDoubleTap(act: () => void): void {
    if (age() < LOOK_MS) setTimeout(() => lastTouch.afterDoubleTap(act), LOOK_MS - age());
    else requestAnimationFrame(act);
  },
});
