import { API_URL as api } from '../../../core/api';
import { ensure } from '../../../core/ensure';
import { holdsFields } from '../../../core/json';
import { is } from '../../../core/shape';
import { deviceSlot } from '../../deviceSlot';

export type EditableDraftKind = 'post' | 'activity' | 'course';

export interface EditableDraftRecord<Value> {
  purpose: 'editable';
  version: 1;
  api: string;
  accountId: string;
  kind: EditableDraftKind;
  communityId: string;
  revision: number;
  /** Null after a deletion. The record stays, so that its revisions never begin again. */
  value: Value | null;
}

/** The revision that the caller last read, null for an empty slot, and whether the caller is still there. */
export type DraftGuard = [expectedRevision: number | null, isCurrent: () => boolean];

/** The one unfinished draft that an account keeps of a kind, whichever community and form it's for. */
export function editablePublishDraftStorage<Value>(
  accountId: string,
  kind: EditableDraftKind,
  validate: (value: unknown) => Value,
) {
  const head = { purpose: 'editable', version: 1, api, accountId, kind } as const;
  const envelope = is.record({ communityId: is.text(1, Infinity), revision: is.integer(1) });
  const checked = (value: unknown) => (value === null ? null : validate(value));

  const slot = deviceSlot<EditableDraftRecord<Value>>({
    parts: ['ztv_editable_publish_v1', api, accountId, kind],
    maxLength: 120_000,
    readRecord(stored) {
      const record = envelope.read(stored);

      ensure(record && holdsFields(stored, head), '本机草稿与当前账号不匹配');
      return { ...stored, ...head, ...record, value: checked(stored.value) };
    },
    sentences: {
      unavailable: '本机草稿暂不可用',
      unreadable: '本机草稿无法读取，请保留原记录',
      changed: '本机草稿已变化，请重新读取后确认',
      tooLarge: '草稿较大，暂时无法保存在本机',
    },
  });

  const write = (community: string, value: Value | null, [expectedRevision, isCurrent]: DraftGuard) =>
    slot.write([expectedRevision ?? 0, isCurrent], (stored, revision) => {
      const communityId = community || stored?.communityId;
      ensure(communityId, '请先确认草稿所属社群');
      ensure(Number.isSafeInteger(revision), '本机草稿版本无法确认');
      return { ...head, communityId, revision, value: checked(value) };
    });

  return {
    read: slot.read,
    save: (communityId: string, value: Value, ...guard: DraftGuard) => write(communityId, value, guard),
    erase: (...guard: DraftGuard) => write('', null, guard),
    /** Like `erase`, but it names the community, so it works on an empty slot too. */
    discard: (communityId: string, ...guard: DraftGuard) => write(communityId, null, guard),
  };
}
