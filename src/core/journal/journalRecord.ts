import type { TextStorage } from '../session/sessionStorage';

export interface JournalRecordOptions {
  storage: TextStorage;
  key: string;
  /** Throws once the account, the session or the screen is no longer the caller's. */
  check: () => void;
  /** For a text that doesn't come back as it was written. */
  unsaved: () => Error;
}

/** A text that must be in the phone's storage before a request may leave, and stays until its outcome is known. */
export function createJournalRecord({ storage, key, check, unsaved }: JournalRecordOptions) {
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
      if ((await read()) !== text) throw unsaved();
    },
    async remove(): Promise<void> {
      check();
      await storage.remove(key);
      check();
    },
  };
}
