import { isIsoDateTime } from './dateTime';
import { isSameJson } from './journal/fingerprints';
import { isRecord } from './json';

/** The server may write a time in another zone than the form does. */
const isSame = (typed: unknown, held: unknown): boolean =>
  isSameJson(typed, held) ||
  (isIsoDateTime(typed) && isIsoDateTime(held) && Date.parse(typed) === Date.parse(held));

/**
 * Those of a member's edits that the record doesn't hold. A form keeps nothing else, and shows them over the record as
 * it was last read: `{ ...record, ...edits }`. Asked after each reading, it lets go of an edit that has been saved,
 * which would hide what somebody else changes later.
 */
export function unsavedEdits<Fields extends object>(edits: Partial<Fields>, record: Fields): Partial<Fields> {
  const unsaved = { ...edits };
  for (const name in unsaved) if (isSame(unsaved[name], record[name])) delete unsaved[name];
  return unsaved;
}

/** Whether the form adds nothing to its saved draft. If a text was deleted, only the draft still has it. */
export const addsNothing = (typed: unknown, saved: unknown): boolean =>
  isRecord(typed) && isRecord(saved)
    ? Object.keys(typed).every((name) => addsNothing(typed[name], saved[name]))
    : typed === '' || isSameJson(typed, saved);

export const hasEdits = (edits: object): boolean => Object.keys(edits).length > 0;
