import { createViewState } from '../../core/createViewState';
import { createLatestRequest } from '../../core/currentness/createLatestRequest';
import type { Send } from '../../core/request/scopedRequest';
import { readRegisteredActivity, type RegisteredActivity } from './ownRegistration';

export interface ActivityDetail {
  /** It stays while the activity is read again, and goes when that fails. */
  activity?: RegisteredActivity;
  state: 'pending' | 'read' | 'failed';
}

/** The activities of a list of registrations. Each is read by itself, and fails by itself. */
export function createActivityDetails(send: Send) {
  const { getSnapshot, subscribe, change } = createViewState<{ byId: ReadonlyMap<string, ActivityDetail> }>({
    byId: new Map(),
  });
  const passes = createLatestRequest();
  const detailOf = (id: string) => getSnapshot().byId.get(id);
  const put = (id: string, detail: ActivityDetail) =>
    change({ byId: new Map(getSnapshot().byId).set(id, detail) });

  async function read(id: string, signal: AbortSignal): Promise<void> {
    let detail: ActivityDetail;
    try {
      // A pass that the next one replaces at once sends nothing.
      await Promise.resolve();
      const reply = await send(`/activities/${encodeURIComponent(id)}`, { signal, retryCount: 0 });
      detail = { activity: readRegisteredActivity(reply, id), state: 'read' };
    } catch {
      detail = { state: 'failed' };
    }
    if (!signal.aborted) put(id, detail);
  }

  return {
    getSnapshot,
    subscribe,
    open: () => passes.abort,

    /** Reads all of these, also those that are known, and forgets the others. */
    readAll(ids: readonly string[]): void {
      const signal = passes.begin();
      const pending = (id: string): ActivityDetail => ({
        activity: detailOf(id)?.activity,
        state: 'pending',
      });
      const byId = new Map(ids.map((id) => [id, pending(id)]));
      change({ byId });
      for (const id of byId.keys()) void read(id, signal);
    },

    retry(id: string): void {
      if (detailOf(id)?.state !== 'failed') return;
      put(id, { state: 'pending' });
      void read(id, passes.signal());
    },
  };
}
