/*
 * Adds up what the catalogue, the indexes and the slots would take once `grown` is stored, and
 * fails through `ensure` at the first limit that is passed. It writes nothing, so a refusal leaves
 * the store as it was.
 */
import {
  ensure,
  FREE_ACTIVITY_LIMITS as limits,
  type OwnerIndex,
  ownerKey,
  type OwnerScope,
  sizeOf,
} from './retentionRecords';
import { readIndex } from './retentionStore';

/** Refuses a catalogue and an index that would leave no room to record a deletion, or take too much of the device. */
export async function checkQuotas(scopes: OwnerScope[], grown: OwnerIndex): Promise<void> {
  let bytes = sizeOf({ version: 1, scopes });
  let entries = 0;
  ensure(grown.entries.length <= limits.accountEntries);
  ensure(sizeOf(grown) + limits.accountReserve <= limits.index && bytes + limits.control <= limits.catalog);

  for (const scope of scopes) {
    // The stored index of this owner is still the old one, so `grown` is counted in its place.
    const index = ownerKey(scope) === ownerKey(grown) ? grown : await readIndex(scope);
    if (index) {
      const owned = index.entries.reduce((sum, entry) => sum + entry.bytes, sizeOf(index));
      ensure(owned + sizeOf(scope) <= limits.accountBytes - limits.accountReserve);
      bytes += owned;
      entries += index.entries.length;
    } else {
      // An owner without an index was cut off after entering the catalogue; its announced slot
      // counts as if it were there.
      ensure(scope.indexPending && scope.initial);
      bytes += scope.initial.bytes;
      entries += 1;
    }
  }
  ensure(entries <= limits.globalEntries && bytes <= limits.globalBytes - limits.globalReserve);
}
