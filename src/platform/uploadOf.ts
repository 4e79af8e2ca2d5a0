import type { Upload } from './ports';

/** An upload from its transfer, which stops at the signal and settles only when it has. */
export function uploadOf(transfer: (signal: AbortSignal) => Promise<{ status: number }>): Upload {
  const abort = new AbortController();
  const done = transfer(abort.signal);
  const ended = done.then(
    () => {},
    () => {},
  );
  return {
    done,
    cancel() {
      abort.abort();
      return ended;
    },
  };
}
