import { API_URL as api } from '../../../../core/api';
import { ensure } from '../../../../core/ensure';
import { isUuidText } from '../../../../core/ids';
import { isSameJson } from '../../../../core/journal/fingerprints';
import { holdsFields, type JsonRecord, recordOf } from '../../../../core/json';
import { is } from '../../../../core/shape';
import { deviceSlot, type SlotGuard } from '../../../deviceSlot';
import { emptyActivityDraft, type IOSActivityDraft, validateActivityDraft } from '../activityDraft';
import { type ActivityEditPayload, activityPayload } from '../activityPayload';

export const CREATION_EXISTS = '原活动记录已存在，请先核对原活动';
const UNREADABLE_CREATION = '原活动创建记录无法读取，请保留草稿';

interface PendingCreation {
  key: string;
  payload: ActivityEditPayload;
  receiptId: string | null;
  /** The server answered 409. Nothing changes the record after that. */
  conflict: boolean;
}

export interface ActivityAuthorDraftRecord {
  version: 1;
  api: string;
  accountId: string;
  communityId: string;
  revision: number;
  draft: IOSActivityDraft;
  pending: PendingCreation | null;
  /** The activity that the draft became. */
  resolvedId: string | null;
  discarded?: boolean;
}

export const holdsCreation = (record: ActivityAuthorDraftRecord | null): boolean =>
  Boolean(record?.pending || record?.resolvedId);

function readPending(value: unknown, draft: IOSActivityDraft, resolvedId: string | null): PendingCreation {
  const pending = is
    .record({ key: isUuidText, receiptId: is.nullable(isUuidText), conflict: is.boolean })
    .read(value);
  ensure(pending && resolvedId === null, UNREADABLE_CREATION);
  const payload = activityPayload(draft);
  ensure(isSameJson(recordOf(value).payload, payload), UNREADABLE_CREATION);
  return { ...pending, payload };
}

const always = () => true;

/** The draft of a community's next activity, and the journal of its creation: `begin`, `receipt`, `resolve`. */
export function activityAuthorDraftStorage(accountId: string, communityId: string) {
  const owner = { version: 1, api, accountId, communityId } as const;

  function readRecord(stored: JsonRecord): ActivityAuthorDraftRecord {
    const head = is.record({ revision: is.integer(1), resolvedId: is.nullable(isUuidText) }).read(stored);

    ensure(head && holdsFields(stored, owner), '本机活动草稿与当前账号不匹配');
    const mark = is.record({ discarded: is.optional(is.boolean) }).read(stored);
    ensure(mark && !(mark.discarded && (stored.pending || head.resolvedId)), '本机活动草稿状态无法确认');
    const draft = validateActivityDraft(stored.draft);
    const pending = stored.pending === null ? null : readPending(stored.pending, draft, head.resolvedId);
    return { ...owner, ...head, ...mark, draft, pending };
  }

  const { read, write } = deviceSlot({
    parts: ['ztv_activity_author_v1', api, accountId, communityId],
    maxLength: 220_000,
    readRecord,
    sentences: {
      unavailable: '本机活动草稿暂不可用',
      unreadable: '本机活动草稿无法读取，请保留原记录',
      changed: '活动草稿已变化，请重新读取后继续',
      tooLarge: '活动草稿较大，暂无法保存在本机，请减少内容后重试',
    },
  });

  /** With a key, the draft is kept as a pending creation. */
  const keep = (given: IOSActivityDraft, key: string | null, guard: SlotGuard) =>
    write(guard, (stored, revision) => {
      ensure(!holdsCreation(stored) && (key === null || isUuidText(key)), CREATION_EXISTS);
      const draft = validateActivityDraft(given);
      const pending =
        key === null ? null : { key, payload: activityPayload(draft), receiptId: null, conflict: false };
      return { ...owner, revision, draft, pending, resolvedId: null };
    });

  const advance = (
    guard: SlotGuard,
    step: (pending: PendingCreation) => Partial<ActivityAuthorDraftRecord>,
  ) =>
    write(guard, (stored, revision) => {
      ensure(stored?.pending && !stored.pending.conflict, '原活动创建记录尚待核对，不可覆盖或重复创建');
      return { ...stored, ...step(stored.pending), revision };
    });

  return {
    read,

    erase: (expectedRevision: number, isCurrent: () => boolean = always) =>
      write([expectedRevision, isCurrent], (stored, revision) => {
        ensure(stored && !holdsCreation(stored), '原活动记录尚待核对，不能删除');
        return { ...stored, revision, draft: emptyActivityDraft(), discarded: true };
      }),

    save: (draft: IOSActivityDraft, expectedRevision: number, isCurrent: () => boolean = always) =>
      keep(draft, null, [expectedRevision, isCurrent]),

    begin: (draft: IOSActivityDraft, key: string, ...guard: SlotGuard) => keep(draft, key, guard),

    receipt: (receiptId: string, ...guard: SlotGuard) =>
      advance(guard, (pending) => {
        ensure(
          isUuidText(receiptId) && (pending.receiptId ?? receiptId) === receiptId,
          '原活动创建结果不匹配',
        );
        return { pending: { ...pending, receiptId } };
      }),

    resolve: (...guard: SlotGuard) =>
      advance(guard, ({ receiptId }) => {
        ensure(receiptId, '原活动创建结果尚未确认');
        return { pending: null, resolvedId: receiptId };
      }),

    /** A 409 is written down even if the caller has gone meanwhile. */
    conflict: (expectedRevision: number) =>
      advance([expectedRevision, always], (pending) => ({ pending: { ...pending, conflict: true } })),

    startNew: (
      draft: IOSActivityDraft,
      expectedRevision: number,
      expectedResolvedId: string | null,
      isCurrent: () => boolean,
    ) =>
      write([expectedRevision, isCurrent], (stored, revision) => {
        ensure(
          stored && !stored.pending && stored.resolvedId === expectedResolvedId,
          '原活动记录已变化，请先重新读取',
        );
        return { ...stored, revision, draft: validateActivityDraft(draft), resolvedId: null };
      }),
  };
}
