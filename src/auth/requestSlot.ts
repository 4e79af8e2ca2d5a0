export interface SlotRequest {
  signal: AbortSignal;
  /** False as soon as the form has dropped the request: its answer must change nothing then. */
  isCurrent: () => boolean;
}

/** Lets a form send one request at a time, and drop it. */
export function createRequestSlot(onBusy: (busy: boolean) => void) {
  let running: AbortController | null = null;

  function empty(): void {
    running = null;
    onBusy(false);
  }

  return {
    isBusy: () => running !== null,

    /** Does nothing while another request runs. Only a request that still counts reports its failure. */
    async run(
      send: (request: SlotRequest) => Promise<void>,
      onFailure: (error: unknown) => void,
    ): Promise<void> {
      if (running) return;
      const own = (running = new AbortController());
      const isCurrent = () => running === own;
      onBusy(true);
      try {
        await send({ signal: own.signal, isCurrent });
      } catch (error) {
        if (isCurrent()) onFailure(error);
      }
      if (isCurrent()) empty();
    },

    drop(): void {
      running?.abort();
      empty();
    },
  };
}
