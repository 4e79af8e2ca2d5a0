/*
 * Loads an activity and one page of the member's registrations side by side, and publishes both
 * together through a view state. Opening and reloading start at page 1, while reading on passes
 * the shown lookup back in to fetch the page after it. One load runs at a time, and a result
 * counts only while its signal is unaborted and the context is current.
 */
import { createViewState } from '../../core/createViewState';
import { createLatestRequest } from '../../core/currentness/createLatestRequest';
import { isSafeInteger } from '../../core/json';
import { fieldsOf } from '../../core/request/apiError';
import { androidRequestErrorMessage } from '../../core/request/errorMessages';
import type { ActivityDetailRecord } from './activityDetail';
import {
  type ActivityReadContext,
  createAndroidActivityDetailClient,
} from './createAndroidActivityDetailClient';
import { appendAndroidActivityRegistrations, type RegistrationLookup } from './registrationPages';

interface DetailPageState {
  shown: { detail: ActivityDetailRecord; lookup: RegistrationLookup } | null;
  loading: boolean;
  error: string;
  isRecapOpen: boolean;
}

/** A failure that says nothing against what the page already shows. */
function isTransient(failure: unknown): boolean {
  const { status, kind } = fieldsOf(failure);
  // Checked first, so a 401 or 403 clears the page even if its kind is 'network'. A 503 keeps it,
  // a 404 doesn't.
  if (status === 401 || status === 403) return false;
  return kind === 'network' || kind === 'timeout' || status === 0 || isSafeInteger(status, 500, 599);
}

/** One activity with the member's registrations, for one stay in the foreground. */
export function createActivityDetailPage(context: ActivityReadContext) {
  const { isCurrent } = context;
  const initial = { shown: null, loading: true, error: '', isRecapOpen: false };
  const { getSnapshot, subscribe, change } = createViewState<DetailPageState>(initial);
  const latest = createLatestRequest();
  let isBusy = false;

  async function load(previous: RegistrationLookup | null): Promise<void> {
    // A call during a running load is dropped, not queued.
    if (isBusy || !isCurrent()) return;
    isBusy = true;
    const signal = latest.begin();
    const isActive = () => !signal.aborted && isCurrent();
    change({ loading: true, error: '', isRecapOpen: false });
    try {
      const client = createAndroidActivityDetailClient({ ...context, isCurrent: isActive });
      // With no previous lookup this asks for page 1, and after page 2 for page 3. The detail is
      // read afresh each time.
      const [detail, page] = await Promise.all([
        client.detail(signal),
        client.registrations((previous?.page ?? 0) + 1, signal),
      ]);
      const lookup = appendAndroidActivityRegistrations(previous, page);
      if (isActive()) change({ shown: { detail, lookup }, loading: false });
    } catch (failure) {
      if (!isActive()) return;
      const { status } = fieldsOf(failure);
      const error = androidRequestErrorMessage({ status, fallback: '活动详情暂时无法加载，请重试。' });
      // A transient failure leaves the old detail and lookup up beside the error, so reading on
      // can resume from the same page.
      change({ shown: isTransient(failure) ? getSnapshot().shown : null, loading: false, error });
      // One failure rejects the pair at once, so this stops the request that may still be running.
      latest.abort();
    } finally {
      isBusy = false;
    }
  }

  return {
    getSnapshot,
    subscribe,
    open() {
      void load(null);
      // The caller gets the function that ends this stay.
      return latest.abort;
    },
    reload: () => void load(null),
    readOn: () => void load(getSnapshot().shown?.lookup ?? null),
    stop: latest.abort,
    showRecap(isRecapOpen: boolean): void {
      // Ignored during a load, which closes the recap when it starts.
      if (isCurrent() && !isBusy) change({ isRecapOpen });
    },
  };
}
