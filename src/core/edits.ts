import { isSameJson } from './journal/fingerprints';

/**
 * Those of a member's edits that the record doesn't hold. A form keeps nothing else, and shows them over the record as
 * it was last read: `{ ...record, ...edits }`. Asked after each reading, it lets go of an edit that has been saved,
 * which would hide what somebody else changes later.
 */
export function unsavedEdits<Fields extends object>(edits: Partial<Fields>, record: Fields): Partial<Fields> {
  const unsaved = { ...edits };
  for (const name in unsaved) if (isSameJson(unsaved[name], record[name])) delete unsaved[name];
  return unsaved;
}

export const hasEdits = (edits: object): boolean => Object.keys(edits).length > 0;
