import { useEffect, useRef } from 'react';

import { createViewState } from './createViewState';
import { createLatestRequest } from './currentness/createLatestRequest';
import type { SentenceFor } from './currentness/createOperations';
import { type Scope, useScoped } from './currentness/useScoped';
import { mobileErrorMessage } from './messages/mobileErrorMessage';
import { useViewState } from './useController';

interface ReadingState<T> {
  /** Null until it's there. */
  value: T | null;
  loading: boolean;
  error: string;
}

export interface Reading<T> extends ReadingState<T> {
  /** Takes away what is shown and reads again. */
  reload: () => void;
  /** Reads again while what is shown stays, and ends when the answer is there. Never fails. */
  refresh: () => Promise<void>;
}

export interface ReadingOptions<T> {
  read: (signal: AbortSignal) => Promise<T>;
  /** A label for `mobileErrorMessage`, or a function that chooses the sentence. */
  failure: string | SentenceFor;
  /** Nothing is read meanwhile. It's read again when the pause ends. */
  paused?: boolean;
  /** The value stays through a pause, a reload and a failure. Only another scope takes it away. */
  keepsValue?: boolean;
}

/** What the server answers for a scope; no other scope ever shows it. New functions never start it again. */
export function useReading<T>(scope: Scope, options: ReadingOptions<T>): Reading<T> {
  const { paused = false, keepsValue = false } = options;
  const latest = useRef(options);
  latest.current = options;
  const reading = useScoped([...scope, paused && !keepsValue], () => createReading(() => latest.current));
  const { value, loading, error } = useViewState(reading);
  useEffect(() => (paused ? undefined : reading.open()), [reading, paused]);
  return { value, loading: loading && !paused, error, reload: reading.reload, refresh: reading.refresh };
}

function createReading<T>(options: () => ReadingOptions<T>) {
  const unread = { value: null, loading: true, error: '' };
  const { getSnapshot, subscribe, change } = createViewState<ReadingState<T>>(unread);
  const request = createLatestRequest();
  const keptValue = () => (options().keepsValue ? getSnapshot().value : null);
  let isOpen = false;

  async function refresh(): Promise<void> {
    if (!isOpen) return;
    const signal = request.begin();
    const { read, failure } = options();
    try {
      const value = await read(signal);
      if (!signal.aborted) change({ value, loading: false, error: '' });
    } catch (cause) {
      if (signal.aborted) return;
      const error = typeof failure === 'string' ? mobileErrorMessage(cause, failure) : failure(cause);
      change({ value: keptValue(), loading: false, error });
    }
  }

  function reload(): void {
    if (!isOpen) return;
    change({ ...unread, value: keptValue() });
    void refresh();
  }

  function open(): () => void {
    isOpen = true;
    reload();
    return () => {
      isOpen = false;
      request.abort();
    };
  }

  return { getSnapshot, subscribe, open, reload, refresh };
}
