import { createTypedRecord } from '../../core/journal/journalRecord';
import { refusal } from '../../core/messages/inputErrors';
import type { TextStorage } from '../../core/session/sessionStorage';
import { type Checked, is } from '../../core/shape';
import { type ExistingPost, POST_STATUSES, readAttachmentIds } from './existingPost';
import { differInTitleAtMost, existingPostDraft, normalisedDraft } from './existingPostDraft';

export interface PostEditOwner {
  accountId: string;
  communityId: string;
  postId: string;
}

const damaged = refusal('本机保存记录暂时无法确认，请保留记录，不要重复提交');

function recordOf({ accountId, communityId, postId }: PostEditOwner) {
  const fields = is
    .exact({
      version: is.equal(1),
      accountId: is.equal(accountId),
      communityId: is.equal(communityId),
      postId: is.equal(postId),
      action: is.oneOf(['save', 'publish']),
      paid: is.boolean,
      draft: is.unknown,
      addedIds: is.readBy(readAttachmentIds),
      expectedStatus: is.oneOf(POST_STATUSES),
    })
    .where(({ action, expectedStatus }) => action === 'save' || expectedStatus === 'published');

  // Which rules hold for the draft depends on another field.
  return is
    .readBy((value) => {
      const record = fields.require(value, damaged);
      return { ...record, draft: normalisedDraft(record.draft, record.paid) };
    })
    .where(({ paid, addedIds, draft }) => addedIds.every((id) => paid && draft.attachmentIds.includes(id)));
}

/** A save or a publication that may have been sent, as the post must look once it has taken effect. */
export type PostEditRecord = Checked<typeof recordOf>;

export const postEditKey = ({ accountId, postId }: PostEditOwner): string =>
  `post-edit.v1.${accountId}.${postId}`;

export const openPostEditJournal = (storage: TextStorage, owner: PostEditOwner, check: () => void) =>
  createTypedRecord({
    storage,
    key: postEditKey(owner),
    shape: recordOf(owner),
    check,
    damaged,
    unsaved: null,
  });

export function hasTakenEffect({ expectedStatus, paid, draft }: PostEditRecord, post: ExistingPost): boolean {
  const held = existingPostDraft(post);
  return (
    post.status === expectedStatus &&
    (post.paid !== null) === paid &&
    held.title === draft.title &&
    differInTitleAtMost(held, draft)
  );
}
