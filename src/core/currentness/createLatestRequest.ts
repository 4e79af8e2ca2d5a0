/** A line of requests in which only the latest counts. After each `await`, ask its `signal.aborted`. */
export function createLatestRequest() {
  let latest = new AbortController();
  return {
    /** Aborts the request before and answers the signal of the next. */
    begin(): AbortSignal {
      latest.abort();
      latest = new AbortController();
      return latest.signal;
    },
    abort: (): void => latest.abort(),
    /** The signal of the latest request, for work that ends together with it. */
    signal: (): AbortSignal => latest.signal,
  };
}
