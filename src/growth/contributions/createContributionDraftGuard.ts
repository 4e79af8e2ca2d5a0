import { oneAtATime } from '../../core/journal/exclusive';
import { createTypedRecord } from '../../core/journal/journalRecord';
import { UserInputError } from '../../core/messages/inputErrors';
import type { TextStorage } from '../../core/session/sessionStorage';
import {
  type ContributionBody,
  contributionBody,
  type ContributionDraft,
  contributionDraftKey,
  type ContributionDraftRecord,
  type ContributionIds,
  contributionPendingMessage,
  draftRecordOf,
  readContributionDraft,
  submittedContributionOf,
} from './contributionDraft';

export interface ContributionSubmissionPort {
  authorize: (ids: ContributionIds, body: ContributionBody) => Promise<boolean>;
  submit: (body: ContributionBody) => Promise<unknown>;
  findOriginal: (receiptId: string) => Promise<unknown>;
}

export interface ContributionDraftGuardOptions extends ContributionIds {
  storage: TextStorage;
  isCurrent: () => boolean;
  /** Without it, a draft goes no further than its preview. */
  port?: ContributionSubmissionPort;
}

const GONE = '账号或社群已变化，请返回原账号查看草稿';

function refuse(sentence: string): never {
  throw new UserInputError(sentence);
}
const pending = () => new UserInputError(contributionPendingMessage);

const withSentences = (storage: TextStorage): TextStorage => ({
  read: (key) => storage.read(key).catch(() => refuse('本机草稿读取失败，请重试。原有记录不会被覆盖')),
  write: (key, text) =>
    storage.write(key, text).catch(() => refuse('本机保存失败，输入仍保留，请检查可用存储空间后重试')),
  remove: (key) => storage.remove(key).catch(() => refuse('本机记录删除未确认，请重新读取后查看')),
});

export type ContributionDraftGuard = ReturnType<typeof createContributionDraftGuard>;

/** The one draft that a member keeps on this phone for a contribution period. */
export function createContributionDraftGuard(options: ContributionDraftGuardOptions) {
  const { accountId, communityId, periodId, storage, isCurrent, port } = options;
  const ids = { accountId, communityId, periodId };
  const key = contributionDraftKey(ids);
  const stored = createTypedRecord({
    storage: withSentences(storage),
    key,
    shape: draftRecordOf(ids),
    damaged: () => new UserInputError('本机贡献记录无法核对，已停止提交。请先查看贡献记录'),
    unsaved: null,
  });

  function check(): void {
    if (!isCurrent()) refuse(GONE);
  }

  const busy = () => new UserInputError('正在处理贡献草稿，请勿重复点击');
  const alone = oneAtATime({ storage, space: 'contribution draft', key }, check, busy);

  async function restore() {
    check();
    return stored.read().finally(check);
  }

  async function readEditable() {
    const record = await restore();
    if (record?.phase === 'pending' || record?.phase === 'confirmed') throw pending();
    return record;
  }

  async function write(record: ContributionDraftRecord) {
    const written = await stored.write(record);
    check();
    return written;
  }

  async function settle(record: ContributionDraftRecord) {
    const { phase, receiptId, draft } = record;
    if (phase === 'confirmed') return record;
    if (phase !== 'pending' || !receiptId || !port) throw pending();
    const original = await port.findOriginal(receiptId).catch(() => null);
    check();
    if (submittedContributionOf(ids, contributionBody(ids, draft)).read(original)?.id !== receiptId)
      throw pending();
    return write({ ...record, phase: 'confirmed' });
  }

  async function submit() {
    const reviewed = await readEditable();
    if (reviewed?.phase !== 'review') refuse('请先确认本次贡献内容');
    if (!port) refuse('提交暂未开放，草稿已保存在本机');
    const body = contributionBody(ids, reviewed.draft);
    if (!(await port.authorize(ids, body))) refuse('提交条件已变化，请刷新贡献周期后重试');
    check();
    const begun = await stored.write({ ...reviewed, phase: 'pending' });
    // Nothing has left yet, so a member who is gone by now keeps a draft that can be changed.
    if (!isCurrent()) {
      await stored.write(reviewed);
      refuse(GONE);
    }
    try {
      const { id } = submittedContributionOf(ids, body).require(await port.submit(body), pending);
      return await settle(await write({ ...begun, receiptId: id }));
    } catch {
      throw pending();
    }
  }

  return {
    submissionAvailable: port !== undefined,
    restore,
    save: (draft: ContributionDraft) =>
      alone(async () => {
        await readEditable();
        return write({
          version: 1,
          ...ids,
          phase: 'draft',
          draft: readContributionDraft(draft),
          receiptId: null,
        });
      }),
    prepare: () =>
      alone(async () => {
        const record = (await readEditable()) ?? refuse('请先保存贡献草稿');
        contributionBody(ids, record.draft);
        return write({ ...record, phase: 'review' });
      }),
    submit: () => alone(submit),
    recover: () => alone(async () => settle((await restore()) ?? refuse('本机没有待核对的提交记录'))),
    discard: () =>
      alone(async () => {
        if ((await restore())?.phase === 'pending') throw pending();
        await stored.remove();
        check();
      }),
  };
}
