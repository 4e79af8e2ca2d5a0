import { isStorageId, isUuidText } from '../../core/ids';
import { exclusive } from '../../core/journal/exclusive';
import { createTypedRecord } from '../../core/journal/journalRecord';
import { isOneOf, isRecord } from '../../core/json';
import { NonpaymentInputError, refusal } from '../../core/messages/inputErrors';
import { publishStorageScope } from '../../core/session/publishStorage';
import { type Checked, is } from '../../core/shape';
import { scopedRecord } from '../scopedRecord';
import {
  type DraftStoreOptions,
  type LocalPublishDraft,
  localPublishDraft,
  readLocalPublishDraft,
} from './localPublishDraft';

const attemptOf = (apiOrigin: string, { accountId, communityId, kind }: DraftStoreOptions) =>
  is.exact({
    version: is.equal(2),
    apiOrigin: is.equal(apiOrigin),
    accountId: is.equal(accountId),
    communityId: is.equal(communityId),
    kind: is.equal(kind),
    draft: localPublishDraft,
    subjectId: is.nullable(isUuidText),
  });
export type PublishAttemptRecord = Checked<typeof attemptOf>;

const damaged = refusal('上次发布记录暂时无法读取，请保留原记录，不要再次提交');
const busy = refusal('正在处理原发布请求');

/** The earlier journal of activities and courses, from before their creation had a request key. */
export function createPublishAttempt(options: DraftStoreOptions) {
  const { accountId, communityId, kind, storage, isCurrent } = options;
  if (!isStorageId(accountId) || !isStorageId(communityId) || !isOneOf(['activity', 'course'], kind)) {
    throw new NonpaymentInputError('请重新选择社群');
  }
  const scope = publishStorageScope({ ...options, prefix: 'publish-attempt' });
  const { key, origin: apiOrigin } = scope;
  const rules = {
    shape: attemptOf(apiOrigin, options),
    damaged,
    check() {
      if (!isCurrent()) throw new NonpaymentInputError('账号或社群已变化，请返回原账号核对发布记录');
    },
  };
  const record = scopedRecord(scope, rules);
  // The id of what was created is noted even where a record of an earlier version has turned up meanwhile.
  const unguarded = createTypedRecord({ ...rules, storage, key, unsaved: null });

  return {
    read: record.read,
    start: (given: LocalPublishDraft): Promise<void> =>
      exclusive({ storage, space: 'publish attempts', key }, busy, async () => {
        if (await record.read()) {
          throw new NonpaymentInputError('发布结果尚未确认，请先核对原记录，不要重复提交');
        }
        const draft = readLocalPublishDraft(given);
        await record.write({ version: 2, apiOrigin, accountId, communityId, kind, draft, subjectId: null });
      }),
    async remember(subjectId: unknown): Promise<void> {
      const attempt = await unguarded.read();
      if (!attempt || !isUuidText(subjectId)) {
        throw new NonpaymentInputError('发布响应不完整，请核对原记录，不要重复提交');
      }
      await unguarded.write({ ...attempt, subjectId });
    },
    async finish(): Promise<void> {
      const attempt = await record.read();
      if (!attempt?.subjectId) throw new NonpaymentInputError('原发布结果尚未确认，不能清除记录');
      await record.remove();
    },
  };
}

export function readPublishResult(reply: unknown, communityId: string, title: string) {
  if (!isRecord(reply)) throw new NonpaymentInputError('发布结果不完整，请先核对原记录');
  const result = is.record({
    communityId: is.equal(communityId),
    title: is.equal(title.trim()),
    status: is.oneOf(['published', 'pending_review']),
  });
  const unconfirmed = refusal('发布结果尚未确认，请先核对原记录，不要重复提交');
  return result.require(reply, unconfirmed).status;
}
