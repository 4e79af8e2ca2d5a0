import { API_URL as api } from '../../../../core/api';
import { ensure } from '../../../../core/ensure';
import { isSameJson } from '../../../../core/journal/fingerprints';
import { holdsFields, type JsonRecord } from '../../../../core/json';
import { is } from '../../../../core/shape';
import { deviceSlot, type SlotGuard } from '../../../deviceSlot';
import type { ManagedActivityRecord } from '../../managedActivity';
import {
  activityDraftCopy,
  type ActivityEditBase,
  baseOfActivity,
  emptyActivityDraft,
  type IOSActivityDraft,
  storedEditBase,
  validateActivityDraft,
} from '../activityDraft';
import { activityPayload } from '../activityPayload';

export type ActivityWriteKind = 'save' | 'publish';

/** An edit of an existing activity that the server doesn't have yet. */
export interface KeptActivityEdit {
  communityId: string;
  activityId: string;
  base: ActivityEditBase;
  draft: IOSActivityDraft;
  /** Set from just before a write leaves until its outcome is known. */
  pending: ActivityWriteKind | null;
  /** The edit was given up, or its write is settled. */
  discarded: boolean;
}

export interface ActivityEditDraftRecord extends KeptActivityEdit {
  version: 1;
  api: string;
  accountId: string;
  revision: number;
}

const editHead = is
  .record({
    revision: is.integer(1),
    base: storedEditBase,
    pending: is.nullable(is.oneOf(['save', 'publish'])),
    discarded: is.boolean,
  })
  .where(({ pending, discarded }) => !(pending && discarded));

/** The kept edit of one activity, and the journal of its save or publication. */
export function activityEditDraftStorage(accountId: string, communityId: string, activityId: string) {
  const owner = { version: 1, api, accountId, communityId, activityId } as const;

  function readRecord(stored: JsonRecord): ActivityEditDraftRecord {
    const head = editHead.read(stored);

    ensure(head && holdsFields(stored, owner), '本机编辑草稿与当前活动不匹配，请保留原记录');
    const base = { ...head.base, draft: validateActivityDraft(head.base.draft) };
    const draft = validateActivityDraft(stored.draft);
    if (head.pending) activityPayload(draft);
    return { ...owner, ...head, base, draft };
  }

  const { read, write } = deviceSlot({
    parts: ['ztv_activity_edit_v1', api, accountId, communityId, activityId],
    maxLength: 440_000,
    readRecord,
    confirm: (written, readBack, isCurrent) =>
      ensure(isCurrent() && isSameJson(written, readBack), '本机编辑草稿保存尚未确认，请重新读取'),
    sentences: {
      unavailable: '本机编辑草稿暂不可用',
      unreadable: '本机编辑草稿无法读取，请保留原记录',
      changed: '本机编辑草稿已变化，请重新读取',
      tooLarge: '编辑草稿较大，暂无法保存在本机，请保留本页内容',
    },
  });

  /** Keeps the edit, without the mark of a write that never left. */
  const unmark = (record: ActivityEditDraftRecord) =>
    write([record.revision, () => true], (stored, revision) => {
      ensure(isSameJson(stored, record), '原活动提交记录已变化，请先核对');
      return { ...record, revision, pending: null };
    });

  return {
    read,

    async save(
      draft: IOSActivityDraft,
      activity: ManagedActivityRecord,
      expectedRevision: number,
      isCurrent: () => boolean,
      pending: ActivityWriteKind | null = null,
    ): Promise<ActivityEditDraftRecord> {
      let made: ActivityEditDraftRecord | undefined;
      try {
        return await write([expectedRevision, isCurrent], (stored, revision) => {
          ensure(!stored?.pending, '原保存或发布尚未确认，请先查看原活动，不要重复提交');
          ensure(activity.id === activityId && activity.communityId === communityId, '活动与本机草稿不匹配');
          const base = baseOfActivity(activity);
          ensure(
            !stored || stored.discarded || isSameJson(stored.base, base),
            '活动资料已变化，请保留并核对旧草稿后再编辑',
          );
          if (pending) activityPayload(draft);
          const kept = { revision, base, draft: validateActivityDraft(draft), pending, discarded: false };
          return (made = { ...owner, ...kept });
        });
      } catch (failure) {
        // Nothing is sent after a failure, and the mark would lock this activity on this phone for good.
        if (made?.pending) await unmark(made).catch(() => {});
        throw failure;
      }
    },

    discard: (...guard: SlotGuard) =>
      write(guard, (stored, revision) => {
        ensure(stored && !stored.pending, '原保存或发布尚未确认，不能丢弃待核对记录');
        const base = { ...stored.base, draft: emptyActivityDraft() };
        return { ...stored, revision, base, draft: emptyActivityDraft(), discarded: true };
      }),

    complete: (...guard: SlotGuard) =>
      write(guard, (stored, revision) => {
        ensure(stored?.pending, '原活动提交记录已变化，请先核对');
        return { ...stored, revision, pending: null, discarded: true };
      }),
  };
}

// The publish forms' slot gives a question without a hint an empty one, so both sides are compared in that form.
const comparable = (base: ActivityEditBase) => ({ ...base, draft: activityDraftCopy(base.draft) });

/** A kept edit may only be restored over the very state of the activity from which it began. */
export function assertActivityEditRestore(kept: KeptActivityEdit, activity: ManagedActivityRecord): void {
  ensure(
    !kept.pending &&
      !kept.discarded &&
      kept.activityId === activity.id &&
      kept.communityId === activity.communityId &&
      isSameJson(comparable(kept.base), comparable(baseOfActivity(activity))),
    '活动资料已变化或原提交尚未确认，已保留本机草稿，请先核对',
  );
}
