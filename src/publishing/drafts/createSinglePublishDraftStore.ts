import { isStorageId } from '../../core/ids';
import { exclusive } from '../../core/journal/exclusive';
import { createJournalRecord } from '../../core/journal/journalRecord';
import { hexUnits } from '../../core/journal/keySpellings';
import { isOneOf, isSameJsonText } from '../../core/json';
import { NonpaymentInputError, refusal } from '../../core/messages/inputErrors';
import { publishApiOrigin } from '../../core/session/publishStorage';
import { is } from '../../core/shape';
import {
  type DraftStoreOptions,
  type LocalPublishDraft,
  localPublishDraft,
  PUBLISH_KINDS,
  readLocalPublishDraft,
} from './localPublishDraft';

export interface DraftSlot {
  /** Where the draft was last written. */
  communityId: string;
  draft: LocalPublishDraft | null;
  /** Changes whenever the slot does. With it a caller proves that it has seen the draft that it replaces. */
  revision: string | null;
}

/** Whether the slot holds a draft that isn't this one of this community. */
export const holdsAnotherDraft = (slot: DraftSlot, communityId: string, draft: LocalPublishDraft): boolean =>
  slot.draft !== null && (slot.communityId !== communityId || !isSameJsonText(slot.draft, draft));

const damaged = refusal('本机草稿记录异常，已保留，请先核对');
const busy = refusal('草稿正在保存，请稍候');

/** One draft for each account and kind, whichever community it was written in. */
export function createSinglePublishDraftStore(
  { accountId, communityId, kind, apiUrl, storage, isCurrent }: DraftStoreOptions,
  perCommunityStore: { read: () => Promise<LocalPublishDraft | null> },
) {
  const apiOrigin = publishApiOrigin(apiUrl);
  if (!isStorageId(accountId) || !isStorageId(communityId) || !isOneOf(PUBLISH_KINDS, kind)) {
    throw new NonpaymentInputError('草稿账号或类型无效');
  }
  const key = `publish-local.v3.${hexUnits(apiOrigin, 2)}.${accountId}.${kind}`;
  const lock = { storage, space: 'publish drafts', key };
  const shape = is.exact({
    version: is.equal(3),
    apiOrigin: is.equal(apiOrigin),
    accountId: is.equal(accountId),
    communityId: isStorageId,
    kind: is.equal(kind),
    draft: is.nullable(localPublishDraft),
  });
  const stored = createJournalRecord({
    storage,
    key,
    check() {
      if (!isCurrent()) throw new NonpaymentInputError('账号或页面已变化，草稿未被覆盖');
    },
    unsaved: refusal('本机草稿尚未核对成功，请保留输入'),
  });

  async function inspect(): Promise<DraftSlot> {
    const text = await stored.read();
    if (text === null) {
      const draft = await perCommunityStore.read();
      return { communityId, draft, revision: draft && `legacy:${JSON.stringify(draft)}` };
    }
    try {
      const record = shape.require(JSON.parse(text), damaged);
      return { communityId: record.communityId, draft: record.draft, revision: text };
    } catch {
      throw damaged();
    }
  }

  const write = (draft: LocalPublishDraft | null) =>
    stored.write(JSON.stringify({ version: 3, apiOrigin, accountId, communityId, kind, draft }));

  return {
    inspect,
    async read(): Promise<LocalPublishDraft | null> {
      const slot = await inspect();
      return slot.communityId === communityId ? slot.draft : null;
    },
    save: (given: LocalPublishDraft, expectedRevision?: string | null): Promise<void> =>
      exclusive(lock, busy, async () => {
        const draft = readLocalPublishDraft(given);
        const slot = await inspect();
        if (expectedRevision !== slot.revision) {
          if (holdsAnotherDraft(slot, communityId, draft)) {
            throw new NonpaymentInputError('已有不同的本机草稿，请确认后再覆盖');
          }
          if (expectedRevision !== undefined) throw new NonpaymentInputError('草稿已变化，请重新核对后保存');
        }
        await write(draft);
      }),
    /** Writes an empty slot rather than removing it, or a draft of the earlier format would show again. */
    clear: (expectedRevision?: string | null): Promise<void> =>
      exclusive(lock, busy, async () => {
        const slot = await inspect();
        const isExpected = expectedRevision === undefined || expectedRevision === slot.revision;
        if (isExpected && slot.communityId === communityId) await write(null);
      }),
  };
}

export type SinglePublishDraftStore = ReturnType<typeof createSinglePublishDraftStore>;
