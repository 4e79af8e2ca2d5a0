import { recordOf } from '../../core/json';
import { typedYuan } from '../../core/money';
import { textOf } from '../../core/text';
import { paidPostAuthorPrice } from '../paid/paidPostAuthorRules';
import {
  attachmentsOf,
  type ExistingPost,
  incompletePost,
  postBody,
  postTitle,
  readAttachmentIds,
} from './existingPost';

/** What can be edited of a post. A free post has an empty paid body and an empty price. */
export interface ExistingPostDraft {
  title: string;
  body: string;
  paidBody: string;
  price: string;
  attachmentIds: string[];
}

export const existingPostDraft = (post: ExistingPost): ExistingPostDraft => ({
  title: post.title,
  body: post.body,
  paidBody: post.paid?.body ?? '',
  price: post.paid ? typedYuan(post.paid.priceMinor) : '',
  attachmentIds: attachmentsOf(post).map(({ id }) => id),
});

/** A checked draft, with its price written as a post's own draft has it. */
export function normalisedDraft(draft: unknown, isPaid: boolean): ExistingPostDraft {
  const { title, body, paidBody, price, attachmentIds } = recordOf(draft);
  return {
    title: postTitle.require(title, incompletePost),
    body: postBody.require(body, incompletePost),
    paidBody: isPaid ? postBody.require(paidBody, incompletePost) : '',
    price: isPaid ? typedYuan(paidPostAuthorPrice(textOf(price))) : '',
    attachmentIds: readAttachmentIds(attachmentIds),
  };
}

export const haveSameFiles = (left: ExistingPostDraft, right: ExistingPostDraft): boolean =>
  left.attachmentIds.length === right.attachmentIds.length &&
  left.attachmentIds.every((id) => right.attachmentIds.includes(id));

export const differInTitleAtMost = (left: ExistingPostDraft, right: ExistingPostDraft): boolean =>
  left.body === right.body &&
  left.paidBody === right.paidBody &&
  left.price === right.price &&
  haveSameFiles(left, right);

/** A text that differs whenever the post has changed between two reads. */
export function revisionOf(post: ExistingPost): string {
  const { id, communityId, authorId, updatedAt, publishedAt, status, paid } = post;
  const content = [existingPostDraft(post), paid?.offerId, post.publicAttachments, post.privateAttachments];
  return JSON.stringify([id, communityId, authorId, updatedAt, publishedAt, status, ...content]);
}
