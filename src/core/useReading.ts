import { useEffect, useState } from 'react';

import { mobileErrorMessage } from './messages/mobileErrorMessage';

export interface Reading<T> {
  /** Null until it's there. */
  value: T | null;
  loading: boolean;
  error: string;
  reload: () => void;
}

const nothing = { value: null, error: '' };

/** What the server answers. Nothing of it stays while it's read again: by `reload`, or by another function. */
export function useReading<T>(read: (signal: AbortSignal) => Promise<T>, errorLabel: string): Reading<T> {
  const [outcome, setOutcome] = useState<Pick<Reading<T>, 'value' | 'error'>>(nothing);
  const [reloads, setReloads] = useState(0);
  useEffect(() => {
    const reading = new AbortController();
    const show = (next: typeof outcome) => {
      if (!reading.signal.aborted) setOutcome(next);
    };
    show(nothing);
    read(reading.signal).then(
      (value) => show({ value, error: '' }),
      (failure: unknown) => show({ value: null, error: mobileErrorMessage(failure, errorLabel) }),
    );
    return () => reading.abort();
  }, [read, errorLabel, reloads]);
  const loading = outcome.value === null && outcome.error === '';
  return { ...outcome, loading, reload: () => setReloads((count) => count + 1) };
}
