import { isLowerCaseUuid } from '../../../core/ids';
import { textDigest } from '../../../core/journal/fingerprints';
import { createTypedRecord } from '../../../core/journal/journalRecord';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { type Checked, is, type Shape } from '../../../core/shape';
import { ownerKeyOf } from '../registrationScope';
import {
  deletionState,
  type RegistrationDeletionState,
  retainedOriginal,
  retentionFault,
} from '../retentionRecords';
import { DELETIONS_KEY } from './names';

/** All that is known of one registration is one value, so a kill leaves it either as it was or as it was to be. */
const storedOriginal = is.either(
  is.exact({ phase: is.equal('untracked'), text: is.string }),
  is.exact({ phase: is.equal('body_present'), original: retainedOriginal, text: is.string }),
  is.exact({ phase: is.equal('readonly'), original: retainedOriginal, registrationId: isLowerCaseUuid }),
);
export type StoredOriginal = Checked<typeof storedOriginal>;

const deletionList = is.list(is.exact({ owner: is.string, state: deletionState }));

/**
 * The recovery module's records. The keys of originals and owners are too long for the phone's store, so their
 * digests name them. The store can't list its keys either, so each owner has a list of its originals.
 */
export function createRecoveryStore(storage: TextStorage) {
  const recordAt = <T>(key: string, shape: Shape<T>) =>
    createTypedRecord({ storage, key, shape, damaged: retentionFault, unsaved: retentionFault });
  const originalAt = (name: string) => recordAt(`registration-recovery.v1.original.${name}`, storedOriginal);
  const listOf = (owner: string) => recordAt(`registration-recovery.v1.owner.${owner}`, is.list(is.string));
  const deletions = recordAt(DELETIONS_KEY, deletionList);
  const readDeletions = async () => (await deletions.read()) ?? [];

  /** Removes some originals of an owner. They leave its list last, so that none is forgotten while it's there. */
  async function removeOriginals(owner: string, atMost: number) {
    const list = listOf(owner);
    const names = (await list.read()) ?? [];
    const going = names.slice(0, atMost);
    const left = names.slice(atMost);
    for (const name of going) await originalAt(name).remove();
    if (going.length > 0) await (left.length > 0 ? list.write(left) : list.remove());
    return { removed: going.length, left: left.length };
  }

  return {
    read: (key: string): Promise<StoredOriginal | null> => originalAt(textDigest(key)).read(),

    /** The owner's list comes first, so that no original lies where a deletion wouldn't find it. */
    async write(key: string, record: StoredOriginal): Promise<void> {
      const name = textDigest(key);
      const list = listOf(textDigest(ownerKeyOf(key)));
      const names = (await list.read()) ?? [];
      if (!names.includes(name)) await list.write([...names, name]);
      await originalAt(name).write(record);
    },

    async readDeletion(ownerKey: string): Promise<RegistrationDeletionState> {
      const owner = textDigest(ownerKey);
      const found = (await readDeletions()).find((deletion) => deletion.owner === owner);
      return found?.state ?? { phase: 'absent', localAttemptId: null, requestId: null };
    },

    async writeDeletion(ownerKey: string, state: RegistrationDeletionState): Promise<void> {
      const owner = textDigest(ownerKey);
      const others = (await readDeletions()).filter((deletion) => deletion.owner !== owner);
      await deletions.write([...others, { owner, state }]);
    },

    async removeOriginalsOfDeletedOwners(atMost: number) {
      let processed = 0;
      let pending = false;
      for (const { owner, state } of await readDeletions()) {
        if (state.phase !== 'confirmed') continue;
        const { removed, left } = await removeOriginals(owner, atMost - processed);
        processed += removed;
        pending ||= left > 0;
      }
      return { processed, pending };
    },
  };
}
