import type { ReactNode } from 'react';

import type { Reading } from '../../../core/useReading';
import { Button, Notice } from '../../../ui/widgets';

interface ReadBlockProps<T> {
  reading: Reading<T>;
  waiting: string;
  retry: string;
  /** Stands for a null that the server has answered. */
  none?: ReactNode;
  children: (value: NonNullable<T>) => ReactNode;
}

/** A part of the page that loads, fails and is tried again by itself. */
export function ReadBlock<T>({ reading, waiting, retry, none, children }: ReadBlockProps<T>) {
  const { value, loading, error, reload } = reading;
  if (loading) return <Notice>{waiting}</Notice>;
  if (error === '') return value ? children(value) : none;
  return (
    <>
      <Notice danger>{error}</Notice>
      <Button title={retry} variant="light" onPress={reload} />
    </>
  );
}
