import { readActivityCreationOptions } from '../../activities/manage/draft/activityCreationOptions';
import { refusal } from '../../core/messages/inputErrors';
import type { TextStorage } from '../../core/session/sessionStorage';
import { type Checked, is } from '../../core/shape';
import { MAX_ATTACHMENTS } from '../../social/paid/paidAttachments';
import { readCourseInitialOptions } from '../creation/course/courseInitialOptions';

export const PUBLISH_KINDS = ['post', 'activity', 'course'] as const;
export type PublishKind = (typeof PUBLISH_KINDS)[number];

/** Checks with a reader that has a sentence of its own, and keeps the value with its keys in the order found. */
const checkedBy = <T>(reader: (value: unknown) => T) =>
  is.either((value: unknown): value is T => reader(value) !== undefined);

const asset = is.exact({
  uri: is.text(0, 2000).where((uri) => uri.startsWith('file:///') || uri.startsWith('content://')),
  fileName: is.text(0, 255),
  mimeType: is.text(0, 100),
  byteSize: is.integer(0),
});

export const localPublishDraft = is.exact({
  activityOptions: is.optional(checkedBy(readActivityCreationOptions)),
  courseOptions: is.optional(checkedBy(readCourseInitialOptions)),
  title: is.text(0, 200),
  body: is.text(0, 100_000),
  location: is.text(0, 1000),
  startsAt: is.text(0, 80),
  price: is.text(0, 40),
  capacity: is.text(0, 20),
  lessonTitle: is.text(0, 160),
  submitToPlaza: is.boolean,
  merchantDeliveryIntent: is.nullable(is.oneOf(['online_virtual', 'offline_real_world'])),
  paid: is.exact({ enabled: is.boolean, body: is.text(0, 50_000), price: is.text(0, 40) }),
  assets: is.list(asset, 0, MAX_ATTACHMENTS),
});

/** The input of a creation form. Drafts are compared as JSON text, so a form builds its own in one order of keys. */
export type LocalPublishDraft = Checked<typeof localPublishDraft>;
/** A file on the phone that is to go with a post. */
export type PublishAsset = Checked<typeof asset>;

export const unreadableDraft = refusal('本机草稿暂时无法读取，请保留原记录后重试');

/** A checked copy that shares nothing with the value. */
export function readLocalPublishDraft(value: unknown): LocalPublishDraft {
  const copy: unknown = JSON.parse(JSON.stringify(localPublishDraft.require(value, unreadableDraft)));
  return localPublishDraft.require(copy, unreadableDraft);
}

export interface DraftStoreOptions {
  accountId: string;
  communityId: string;
  kind: PublishKind;
  apiUrl: string;
  storage: TextStorage;
  isCurrent: () => boolean;
}
