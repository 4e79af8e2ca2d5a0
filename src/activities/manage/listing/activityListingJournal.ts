import { createJournalRecord } from '../../../core/journal/journalRecord';
import { parseJsonRecord } from '../../../core/json';
import { refusal } from '../../../core/messages/inputErrors';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { type Checked, is } from '../../../core/shape';
import { isNormalTime } from '../draft/draftValues';

export const MAX_REASON_LENGTH = 1000;
const MAX_RECORD_LENGTH = 10_000;

export interface ListingOwner {
  apiUrl: string;
  accountId: string;
  communityId: string;
  activityId: string;
}

const journalOf = (owner: ListingOwner) =>
  is
    .exact({
      version: is.equal(1),
      apiUrl: is.equal(owner.apiUrl),
      accountId: is.equal(owner.accountId),
      communityId: is.equal(owner.communityId),
      activityId: is.equal(owner.activityId),
      expectedUpdatedAt: isNormalTime,
      fromListed: is.boolean,
      toListed: is.boolean,
      reason: is.filled(MAX_REASON_LENGTH),
      acknowledged: is.boolean,
      acknowledgedUpdatedAt: is.nullable(isNormalTime),
    })
    .where(({ fromListed, toListed }) => fromListed !== toListed)
    .where(({ acknowledged, acknowledgedUpdatedAt }) => acknowledged === (acknowledgedUpdatedAt !== null));

export type ActivityListingJournal = Checked<typeof journalOf>;

export function openListingJournal(
  storage: TextStorage,
  key: string,
  owner: ListingOwner,
  check: () => void,
) {
  const unsaved = refusal('原操作记录未保存，未提交上下架');
  const damaged = refusal('原上下架记录无法核对，请保留记录并联系管理员');
  const stored = createJournalRecord({ storage, key, check, unsaved });
  return {
    async read(): Promise<ActivityListingJournal | null> {
      const text = await stored.read();
      if (text === null) return null;
      if (text.length > MAX_RECORD_LENGTH) throw damaged();
      return journalOf(owner).require(parseJsonRecord(text), damaged);
    },
    write: (record: ActivityListingJournal) => stored.write(JSON.stringify(record)),
    remove: stored.remove,
  };
}
