import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { paidPostAuthorPrice } from '../paid/paidPostAuthorRules';
import { readAttachmentIds } from './existingPost';
import {
  differInTitleAtMost,
  type ExistingPostDraft,
  existingPostDraft,
  haveSameFiles,
  normalisedDraft,
} from './existingPostDraft';
import { type ExistingPostContext, isTitleOnly } from './loadExistingPostContext';

/** Checks the form's input against what the account may change, and answers what to record and to send. */
export function planPostSave(
  context: ExistingPostContext,
  input: ExistingPostDraft,
  added: readonly string[],
) {
  const { post, canUploadPrivate } = context;
  const held = existingPostDraft(post);
  const titleOnly = isTitleOnly(context);
  const typed = normalisedDraft(input, post.paid !== null);
  const texts = titleOnly ? {} : { body: typed.body.trim(), paidBody: typed.paidBody.trim() };
  const draft = { ...typed, title: typed.title.trim(), ...texts };
  const { title, body, paidBody, price, attachmentIds } = draft;

  const addedIds = readAttachmentIds(added);
  const areFilesKnown =
    addedIds.every(
      (id) => canUploadPrivate && attachmentIds.includes(id) && !held.attachmentIds.includes(id),
    ) && attachmentIds.every((id) => held.attachmentIds.includes(id) || addedIds.includes(id));
  if (!areFilesKnown) throw new NonpaymentInputError('附件来源或编辑资格已变化，请重新确认');
  if (titleOnly && !differInTitleAtMost(draft, held)) {
    throw new NonpaymentInputError('当前仅可修改标题，付费正文、价格和附件保持原样');
  }
  if (post.publishedAt !== null && !haveSameFiles(draft, held)) {
    throw new NonpaymentInputError('已发布内容的附件不可在此替换或移除');
  }

  const paidPart = post.paid && { paidContent: { body: paidBody, priceMinor: paidPostAuthorPrice(price) } };
  return { draft, addedIds, changes: titleOnly ? { title } : { title, body, attachmentIds, ...paidPart } };
}
