import type { Clock } from '../../platform/ports';

/**
 * Ends a piece of work when its time is up or its caller cancels, also where the transport doesn't heed
 * the signal. `release` must follow in every outcome.
 */
export function startTimeLimit(clock: Clock, ms: number, callerSignal?: AbortSignal) {
  const controller = new AbortController();
  let endedBy: 'CLIENT_TIMEOUT' | 'CLIENT_ABORTED' | undefined;
  let refuse!: (reason: Error) => void;
  const ended = new Promise<never>((_, reject) => {
    refuse = reject;
  });
  // Some callers only pass the signal on.
  ended.catch(() => {});

  function end(reason: typeof endedBy): void {
    endedBy ??= reason;
    controller.abort();
    refuse(new Error(reason));
  }
  const cancel = () => end('CLIENT_ABORTED');
  const timer = clock.setTimeout(() => end('CLIENT_TIMEOUT'), ms);
  if (callerSignal?.aborted) cancel();
  else callerSignal?.addEventListener('abort', cancel);

  return {
    signal: controller.signal,
    endedBy: () => endedBy,
    /** Starts nothing once the limit has ended. */
    within: <T>(start: () => Promise<T>): Promise<T> => (endedBy ? ended : Promise.race([start(), ended])),
    release(): void {
      clock.clearTimeout(timer);
      callerSignal?.removeEventListener('abort', cancel);
    },
  };
}

/** A pause that a cancelled caller doesn't have to sit out. */
export function pause(clock: Clock, ms: number, callerSignal?: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const timer = clock.setTimeout(end, ms);
    function end(): void {
      clock.clearTimeout(timer);
      callerSignal?.removeEventListener('abort', end);
      resolve();
    }
    callerSignal?.addEventListener('abort', end);
  });
}
