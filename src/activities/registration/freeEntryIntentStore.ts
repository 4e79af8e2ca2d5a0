import { freeEntryId, isLowerCaseUuid, isStorageId } from '../../core/ids';
import { exclusiveFreeEntry, requireCurrentFreeEntry } from '../../core/journal/exclusive';
import { createTypedRecord } from '../../core/journal/journalRecord';
import { hexUnits } from '../../core/journal/keySpellings';
import { FreeEntryIntentError } from '../../core/messages/inputErrors';
import { publishApiOrigin } from '../../core/session/publishStorage';
import type { TextStorage } from '../../core/session/sessionStorage';
import { type Checked, is } from '../../core/shape';

export type FreeEntryKind = 'activity' | 'course';

export interface FreeEntryIntentOptions {
  kind: FreeEntryKind;
  accountId: string;
  apiUrl: string;
  entityId: string;
  storage: TextStorage;
  isCurrent: () => boolean;
}

interface IntentOwner {
  kind: FreeEntryKind;
  accountId: string;
  apiOrigin: string;
  entityId: string;
}

function storedId(value: unknown): string {
  const id = freeEntryId(value);
  if (!isLowerCaseUuid(value)) throw new FreeEntryIntentError('原记录标识未规范化，已保留');
  return id;
}

const intentOf = ({ kind, accountId, apiOrigin, entityId }: IntentOwner) =>
  is
    .exact({
      version: is.equal(1),
      kind: is.equal(kind),
      accountId: is.equal(accountId),
      apiOrigin: is.equal(apiOrigin),
      entityId: is.equal(entityId),
      phase: is.oneOf(['posting', 'observed', 'cancelling', 'cancelled']),
      communityId: is.readBy(storedId),
      ticketId: is.nullable(is.readBy(storedId)),
      recordId: is.nullable(is.readBy(storedId)),
    })
    .where(
      ({ ticketId, recordId, phase }) =>
        (ticketId !== null) === (kind === 'activity') && (recordId !== null || phase === 'posting'),
      () => new FreeEntryIntentError('原操作身份尚未确认，记录已保留'),
    );

export type FreeEntryIntent = Checked<typeof intentOf>;
export type FreeEntryIntentStore = ReturnType<typeof createFreeEntryIntentStore>;

/** What this phone has asked for without money: one record for each activity or course, which only a refusal removes. */
export function createFreeEntryIntentStore(options: FreeEntryIntentOptions) {
  const { kind, accountId, storage, isCurrent } = options;
  const origin = publishApiOrigin(options.apiUrl);
  const entityId = freeEntryId(options.entityId);
  if (!origin.startsWith('https://') || !isStorageId(accountId)) {
    throw new FreeEntryIntentError('账号或服务地址不可验证，请重新进入');
  }

  const owner = { kind, accountId, apiOrigin: origin, entityId };
  const key = `free-entry.v1.${hexUnits(origin, 2)}.${accountId}.${kind}.${entityId}`;
  const current = () => requireCurrentFreeEntry(isCurrent);
  const { read, write, remove } = createTypedRecord({
    storage,
    key,
    shape: intentOf(owner),
    check: current,
    damaged: () => new FreeEntryIntentError('原操作记录不可验证，已保留，请勿重复提交'),
    unsaved: null,
  });

  return {
    key,
    origin,
    current,
    read,
    write,
    remove,
    async exclusive<T>(operation: () => Promise<T>): Promise<T> {
      current();
      return exclusiveFreeEntry(key, operation);
    },
    /** A fresh record, which isn't written yet. */
    begin: (communityId: string, ticketId: string | null = null): FreeEntryIntent => ({
      version: 1,
      ...owner,
      communityId: freeEntryId(communityId),
      ticketId: ticketId === null ? null : freeEntryId(ticketId),
      recordId: null,
      phase: 'posting',
    }),
  };
}
