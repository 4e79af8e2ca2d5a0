/** Lets a form send one request at a time, and drop it. The answer to a dropped one must change nothing. */
export function createRequestSlot(onBusy: (busy: boolean) => void) {
  let running: AbortController | null = null;

  function empty(): void {
    running = null;
    onBusy(false);
  }

  return {
    /** Does nothing while another request runs. Only a request that still counts reports its failure. */
    async run(
      send: (signal: AbortSignal) => Promise<void>,
      onFailure: (error: unknown) => void,
    ): Promise<void> {
      if (running) return;
      const { signal } = (running = new AbortController());
      onBusy(true);
      try {
        await send(signal);
      } catch (error) {
        if (!signal.aborted) onFailure(error);
      }
      if (!signal.aborted) empty();
    },

    drop(): void {
      running?.abort();
      empty();
    },
  };
}
