import { API_URL as api } from '../../../core/api';
import { queued } from '../../../core/journal/exclusive';
import { dottedCodePoints } from '../../../core/journal/keySpellings';
import { recordOf } from '../../../core/json';
import { securePostDraftStorage as storage } from '../../../core/session/sessionStorage';
import { is } from '../../../core/shape';
import { ensure } from '../../courses/editor/model/ensure';

const MAX_LENGTH = 120_000;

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
type Guard = [expectedRevision: number | null, isCurrent: () => boolean];

/** The one unfinished draft that an account keeps of a kind, whichever community and form it's for. */
export function editablePublishDraftStorage<Value>(
  accountId: string,
  kind: EditableDraftKind,
  validate: (value: unknown) => Value,
) {
  const key = ['ztv_editable_publish_v1', api, accountId, kind].map(dottedCodePoints).join('_');
  const lock = { storage, space: 'editable drafts', key };
  const head = { purpose: 'editable', version: 1, api, accountId, kind } as const;
  const envelope = is.record({ communityId: is.text(1, Infinity), revision: is.integer(1) });
  const checked = (value: unknown) => (value === null ? null : validate(value));

  async function read(): Promise<EditableDraftRecord<Value> | null> {
    ensure(accountId && api, '本机草稿暂不可用');
    const text = await storage.read(key);
    if (text === null) return null;
    ensure(text.length <= MAX_LENGTH, '本机草稿无法读取，请保留原记录');
    const stored = recordOf(JSON.parse(text));
    const record = envelope.read(stored);
    const isOwn = Object.entries(head).every(([name, value]) => stored[name] === value);
    ensure(record && isOwn, '本机草稿与当前账号不匹配');
    return { ...stored, ...head, ...record, value: checked(stored.value) };
  }

  const write = (community: string, value: Value | null, [expectedRevision, isCurrent]: Guard) =>
    queued(lock, async (): Promise<EditableDraftRecord<Value>> => {
      const stored = await read();
      ensure(
        isCurrent() && (stored?.revision ?? null) === expectedRevision,
        '本机草稿已变化，请重新读取后确认',
      );
      const communityId = community || stored?.communityId;
      ensure(communityId, '请先确认草稿所属社群');
      const record = { ...head, communityId, revision: (stored?.revision ?? 0) + 1, value: checked(value) };
      ensure(Number.isSafeInteger(record.revision), '本机草稿版本无法确认');
      const text = JSON.stringify(record);
      ensure(text.length <= MAX_LENGTH, '草稿较大，暂时无法保存在本机');
      await storage.write(key, text);
      return record;
    });

  return {
    read: () => queued(lock, read),
    save: (communityId: string, value: Value, ...guard: Guard) => write(communityId, value, guard),
    erase: (...guard: Guard) => write('', null, guard),
    /** Like `erase`, but it names the community, so it works on an empty slot too. */
    discard: (communityId: string, ...guard: Guard) => write(communityId, null, guard),
  };
}
