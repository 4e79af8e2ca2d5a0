export interface Listeners<T> {
  add: (listener: (value: T) => void) => () => void;
  emit: (value: T) => void;
}

/** Removed listeners hear nothing more, not even of the event going round; added ones begin with the next. */
export function createListeners<T>(): Listeners<T> {
  const entries = new Set<(value: T) => void>();
  return {
    add(listener) {
      const entry = (value: T) => listener(value);
      entries.add(entry);
      return () => entries.delete(entry);
    },
    emit(value) {
      for (const entry of Array.from(entries)) if (entries.has(entry)) entry(value);
    },
  };
}
