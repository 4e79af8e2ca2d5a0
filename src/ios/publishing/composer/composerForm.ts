import { hoursAfter, isDateTime } from '../../../core/dateTime';
import { ensure } from '../../../core/ensure';
import { serverNow } from '../../../core/serverClock';
import type { LocalFile } from '../../../publishing/attachments/attachmentFileRules';
import { emptyIOSPaidPost, type IOSPaidPost } from '../paid/paidPostForm';
import {
  emptyMainPublishFields,
  type MainPublishFields,
  type MainPublishKind,
} from '../quick/mainPublishFields';
import { oneLessonCourse, oneTicketActivity, quickCapacity, quickPrice } from '../quick/mainPublishPayload';

export type ComposerMode = 'post' | MainPublishKind;

/** All modes share one form, so a title and a text go along when the mode changes. */
export interface ComposerForm extends MainPublishFields {
  assets: LocalFile[];
  paidPost: IOSPaidPost;
}

export const emptyForm = (startsAt = hoursAfter(serverNow(), 7 * 24)): ComposerForm => ({
  ...emptyMainPublishFields(),
  startsAt,
  assets: [],
  paidPost: emptyIOSPaidPost,
});

/** The form once `sent` has gone out: what was typed or picked since then stays. */
export function formAfter(sent: ComposerForm, now: ComposerForm): ComposerForm {
  const typedSince = Object.entries(now).filter(
    ([name, value]) => value !== sent[name as keyof ComposerForm],
  );
  return {
    ...emptyForm(now.startsAt),
    ...Object.fromEntries(typedSince),
    assets: now.assets.filter((image) => !sent.assets.includes(image)),
  };
}

export const hasFormInput = (form: ComposerForm): boolean =>
  [form.title, form.body, form.location, form.lessonTitle].some((text) => text.trim() !== '') ||
  form.assets.length > 0 ||
  form.paidPost.enabled ||
  form.price !== '0' ||
  form.capacity !== '30';

export function isComplete(mode: ComposerMode, { title, body, lessonTitle }: ComposerForm): boolean {
  if (body.trim() === '') return false;
  return mode === 'post' || (title.trim().length >= 2 && (mode === 'activity' || lessonTitle.trim() !== ''));
}

/** Texts go as they were typed. A number that can't be read is refused, or it would make a paid item free. */
export function creationBody(kind: MainPublishKind, form: ComposerForm) {
  const common = () => ({ title: form.title, description: form.body, priceMinor: quickPrice(form.price) });
  if (kind === 'course') return oneLessonCourse(common(), form.lessonTitle);
  ensure(isDateTime(form.startsAt), '请输入有效的活动开始时间');
  return oneTicketActivity(common(), Date.parse(form.startsAt), form.location, quickCapacity(form.capacity));
}
