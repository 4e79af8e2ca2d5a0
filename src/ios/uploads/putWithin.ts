/*
 * Runs one PUT under both a time limit and the caller's signal, and answers the reason instead of
 * throwing when one of them ended it.
 */
import { startTimeLimit } from '../../core/request/timeLimit';
import { systemClock } from '../../platform/clock';
import type { UploadRequest } from '../../platform/ports';
import { uploads } from '../../platform/uploads';

/** One PUT of a whole file. It answers the storage's status, or what cut the transfer short. */
export async function putWithin(
  limitMs: number,
  request: Pick<UploadRequest, 'uri' | 'url' | 'headers'>,
  signal: AbortSignal,
  onProgress: (percent: number) => void,
) {
  const upload = uploads.start({
    ...request,
    method: 'PUT',
    onProgress(sent, total) {
      // Without a positive total there's no percentage to give. 1 of 3 bytes is reported as 33,
      // and 4 of 3 as 100.
      if (!signal.aborted && total > 0)
        onProgress(Math.max(0, Math.min(100, Math.floor((sent * 100) / total))));
    },
  });
  const limit = startTimeLimit(systemClock, limitMs, signal);
  // A failed cancel is swallowed, or it would surface as an unhandled rejection.
  limit.signal.addEventListener('abort', () => void upload.cancel().catch(() => {}));
  try {
    return (await limit.within(() => upload.done)).status;
  } catch (error) {
    // Without a reason the transfer failed by itself, and its own error goes on to the caller.
    const reason = limit.endedBy();
    if (!reason) throw error;
    return reason;
  } finally {
    limit.release();
  }
}
