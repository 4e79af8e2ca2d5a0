import { onNewPhone } from './newPhone.node';
import type { CaptureGuard } from './ports';

const agree = async () => {};
let answer: () => Promise<void> = agree;

/** The keys that keep the screen from being captured now. */
export const captureKeys = new Set<string>();

export const captureGuard: CaptureGuard = {
  async prevent(key) {
    captureKeys.add(key);
    try {
      await answer();
    } catch (refusal) {
      captureKeys.delete(key);
      throw refusal;
    }
  },
  allow: async (key) => void captureKeys.delete(key),
};

/** How the phone answers a wish for protection: it may refuse, or take its time. At first it agrees at once. */
export const setCaptureAnswer = (next: () => Promise<void>): void => void (answer = next);

onNewPhone(() => {
  answer = agree;
  captureKeys.clear();
});
