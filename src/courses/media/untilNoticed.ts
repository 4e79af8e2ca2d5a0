import { pause } from '../../core/request/timeLimit';
import { systemClock } from '../../platform/clock';

const LAST_PAUSE_MS = 6400;

/**
 * Asks how a video stands that has just been sent, for up to thirteen seconds. The video service notices a file
 * only a while after it has arrived, and until then it would be asked for again. A caller who has gone ends this, as
 * the next question fails.
 */
export async function untilNoticed<T extends { status: string }>(
  ask: () => Promise<T>,
  signal: AbortSignal,
): Promise<T> {
  for (let ms = 100; ; ms *= 2) {
    const answer = await ask();
    if (answer.status !== 'uploading' || ms > LAST_PAUSE_MS) return answer;
    await pause(systemClock, ms, signal);
  }
}
