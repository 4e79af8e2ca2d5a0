import { isVersionedUuid, isWithdrawalKey } from '../../../core/ids';
import { createJournalRecord, createTypedRecord } from '../../../core/journal/journalRecord';
import { UserInputError } from '../../../core/messages/inputErrors';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { type Checked, is } from '../../../core/shape';
import { isBareHttps } from '../../../core/url';
import { saying } from '../records/refusals';
import { personalObject } from './personalWithdrawal';

const setting = is.matching(/^[\w-]{1,64}$/);

/** The order of the fields counts: the storage key is a digest of their JSON. */
export const personalScope = is.record({
  accountId: isVersionedUuid,
  apiUrl: is.matching(/^[^@\\\s?#]+$/).where(isBareHttps),
  environment: setting,
  channel: setting,
});
export type PersonalWithdrawalScope = Checked<typeof personalScope>;

const journalOf = (scopeText: string) =>
  is.exact({
    version: is.equal(1),
    scope: (value: unknown): value is PersonalWithdrawalScope => JSON.stringify(value) === scopeText,
    amountMinor: is.integer(1),
    idempotencyKey: isWithdrawalKey,
    /** Null until the server has named the withdrawal. */
    withdrawalId: is.nullable(isVersionedUuid),
  });
export type PersonalWithdrawalJournal = Checked<typeof journalOf>;

export interface PersonalJournalPorts {
  storage: TextStorage;
  hash: (text: string) => string;
}

const unreadable = saying('原申请记录无法读取，已停止新申请，请联系平台客服');
const foreign = saying('原申请归属或内容不匹配，已停止操作，请联系平台客服');
const unsaved = saying('原申请保存未确认，已停止提交，请重新进入核对');

function failingWith(refusal: () => Error, storage: TextStorage): TextStorage {
  const refuse = () => Promise.reject(refusal());
  return {
    ...storage,
    read: (key) => storage.read(key).catch(refuse),
    write: (key, text) => storage.write(key, text).catch(refuse),
  };
}

/** The one personal application that this phone has in hand for a scope. */
export function openPersonalJournal(
  scopeText: string,
  { storage, hash }: PersonalJournalPorts,
  check: () => void,
) {
  const digest = hash(scopeText);
  if (!/^[0-9a-f]{64}$/i.test(digest)) throw new UserInputError('原申请存储未就绪');
  const place = { key: `ztv.personal.withdrawal.v1.${digest}`, check, unsaved };
  const typed = {
    ...place,
    shape: is.readBy((value) => journalOf(scopeText).require(personalObject(value), foreign)),
    damaged: (cause: unknown) => (cause instanceof UserInputError ? cause : unreadable()),
  };
  const stored = createJournalRecord({ ...place, storage });
  return {
    read: () => createTypedRecord({ ...typed, storage: failingWith(unreadable, storage) }).read(),
    save: (journal: PersonalWithdrawalJournal) =>
      createTypedRecord({ ...typed, storage: failingWith(unsaved, storage) }).write(journal),
    async remove(): Promise<void> {
      await stored.remove();
      if ((await stored.read()) !== null) throw new UserInputError('原申请归档未确认，请重新加载');
    },
  };
}
