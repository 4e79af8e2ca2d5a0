import type { TextStorage } from '../session/sessionStorage';
import type { Shape } from '../shape';

export interface JournalRecordOptions {
  storage: TextStorage;
  key: string;
  /** Throws once the account, the session or the screen is no longer the caller's. */
  check?: () => void;
  /** The error for a text that doesn't come back as it was written. With null, nothing is read back. */
  unsaved: (() => Error) | null;
}

/** A text that must be in the phone's storage before a request may leave, and stays until its outcome is known. */
export function createJournalRecord({ storage, key, check = () => {}, unsaved }: JournalRecordOptions) {
  async function read(): Promise<string | null> {
    check();
    const text = await storage.read(key);
    check();
    return text;
  }

  return {
    read,
    async write(text: string): Promise<void> {
      check();
      await storage.write(key, text);
      if (!unsaved) return check();
      if ((await read()) !== text) throw unsaved();
    },
    async remove(): Promise<void> {
      check();
      await storage.remove(key);
      check();
    },
  };
}

export interface TypedRecordOptions<T> extends JournalRecordOptions {
  shape: Shape<T>;
  /**
   * The error for a record that doesn't fit its shape. On reading it also stands for what was thrown, the
   * `cause`: a `SyntaxError` for a text that isn't JSON, or the sentence of one of the shape's own readers.
   */
  damaged: (cause?: unknown) => Error;
}

/**
 * A journal record as JSON, checked when it's read and before it's written. A damaged one stays as it is.
 * What `check` or the storage throws passes through.
 */
export function createTypedRecord<T>({ shape, damaged, ...options }: TypedRecordOptions<T>) {
  const stored = createJournalRecord(options);
  return {
    async read(): Promise<T | null> {
      const text = await stored.read();
      if (text === null) return null;
      let record: T | null;
      try {
        record = shape.read(JSON.parse(text));
      } catch (cause) {
        throw damaged(cause);
      }
      if (record === null) throw damaged();
      return record;
    },
    /** Answers the record as it was stored. */
    async write(record: T): Promise<T> {
      options.check?.();
      const checked = shape.require(record, damaged);
      await stored.write(JSON.stringify(checked));
      return checked;
    },
    remove: stored.remove,
  };
}
