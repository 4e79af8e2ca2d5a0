import { ensure } from '../core/ensure';
import { queued } from '../core/journal/exclusive';
import { dottedCodePoints } from '../core/journal/keySpellings';
import { type JsonRecord, recordOf } from '../core/json';
import { securePostDraftStorage as storage } from '../core/session/sessionStorage';

/** The revision that the caller last read, 0 for an empty slot, and whether the caller is still there. */
export type SlotGuard = [expectedRevision: number, isCurrent: () => boolean];

interface SlotKind<Stored> {
  /** What the key is made of. A slot with an empty part is unavailable. */
  parts: readonly string[];
  /** For a slot whose key isn't spelled from the code points of its parts. */
  key?: string;
  maxLength: number;
  sentences: Record<'unavailable' | 'unreadable' | 'changed' | 'tooLarge', string>;
  readRecord: (stored: JsonRecord) => Stored;
  /** With this, a write is read back. It throws unless what it's given counts as stored. */
  confirm?: (written: Stored, readBack: Stored | null, isCurrent: () => boolean) => void;
}

/** One record in the secure store. Its operations run in turn, and a write that rests on an older read fails. */
export function deviceSlot<Stored extends { revision: number }>(kind: SlotKind<Stored>) {
  const { parts, maxLength, sentences, readRecord, confirm } = kind;
  const key = kind.key ?? parts.map(dottedCodePoints).join('_');
  const lock = { storage, space: 'device slots', key };

  async function read(): Promise<Stored | null> {
    ensure(parts.every(Boolean), sentences.unavailable);
    const text = await storage.read(key);
    if (text === null) return null;
    ensure(text !== '' && text.length <= maxLength, sentences.unreadable);
    return readRecord(recordOf(JSON.parse(text)));
  }

  return {
    read: () => queued(lock, read),
    write: <Written extends Stored>(
      [expected, isCurrent]: SlotGuard,
      build: (stored: Stored | null, revision: number) => Written,
    ) =>
      queued(lock, async () => {
        const stored = await read();
        ensure(isCurrent() && (stored?.revision ?? 0) === expected, sentences.changed);
        const record = build(stored, expected + 1);
        const text = JSON.stringify(record);
        ensure(text.length <= maxLength, sentences.tooLarge);
        await storage.write(key, text);
        if (confirm) confirm(record, await read(), isCurrent);
        return record;
      }),
  };
}
