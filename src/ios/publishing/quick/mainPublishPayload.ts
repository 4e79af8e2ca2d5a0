/*
 * Turns the quick form's text fields into the request body that creates a one-lesson course or a
 * one-ticket activity. Both paths first share a step that validates the fields, trims the texts
 * and converts the price to fen; then each adds its own checks and hands the values to a builder
 * that fills in the fixed parts. Bad input ends in a thrown sentence for the user. The record
 * reader builds the same body again from stored fields and compares the two.
 */
import { hoursAfter, isAhead } from '../../../core/dateTime';
import { ensure } from '../../../core/ensure';
import { isYuanText, yuanToFen } from '../../../core/money';
import { isTypedCount } from '../../../courses/authoring/typedCount';
import { type MainPublishFields, type MainPublishKind, validateFields } from './mainPublishFields';

export function quickPrice(price: string): number {
  // Leading zeros go only while a digit follows: "007.50" becomes "7.50", "000" becomes "0", and
  // "0.5" keeps its zero.
  const yuan = price.trim().replace(/^0+(?=\d)/, '');
  ensure(isYuanText(yuan), '金额请填写非负数字，最多两位小数');
  const fen = yuanToFen(yuan, { max: 100_000_000 });
  // The test is against null and not for truthiness, because 0 fen is a valid price.
  ensure(fen !== null, '金额超出可填写范围，请核对');
  return fen;
}

function commonPart(fields: MainPublishFields) {
  const { title, body, price } = validateFields(fields);
  const texts = { title: title.trim(), description: body.trim() };
  // The title is measured after trimming, the body before it, so spaces around the body count
  // towards its 10,000. A body of spaces alone trims to nothing and is refused.
  ensure(
    texts.title.length >= 2 && texts.title.length <= 120 && texts.description && body.length <= 10_000,
    '请填写2至120字标题及完整介绍后再发布',
  );
  return { ...texts, priceMinor: quickPrice(price) };
}

export function quickCapacity(typed: string): number {
  ensure(isTypedCount(typed, 1, 100_000), '名额请填写1至100000之间的整数');
  return Number(typed);
}

type CommonPart = ReturnType<typeof commonPart>;

export function oneLessonCourse(common: CommonPart, title: string) {
  const lesson = {
    title,
    type: 'article',
    durationSeconds: 600,
    preview: true,
    articleBody: common.description,
    downloadAllowed: false,
  };
  const chapters = [{ title: '第一章', lessons: [lesson] }] as const;
  return { ...common, status: 'published', category: '其他教育', chapters };
}

export function oneTicketActivity(common: CommonPart, start: number, location: string, capacity: number) {
  // The price is taken out of the texts, since an activity carries it on its ticket and not at the
  // top level.
  const { priceMinor, ...texts } = common;

  return {
    ...texts,
    mode: location ? 'offline' : 'online',
    location: location || '线上',
    startsAt: hoursAfter(start, 0),
    endsAt: hoursAfter(start, 3),
    registrationEndsAt: hoursAfter(start, -2),
    waitlistEnabled: true,
    status: 'published',
    tickets: [{ name: priceMinor > 0 ? '标准票' : '免费参与票', priceMinor, capacity }] as const,
  };
}

export function quickCoursePayload(fields: MainPublishFields) {
  const common = commonPart(fields);
  const title = fields.lessonTitle.trim();
  ensure(title && fields.lessonTitle.length <= 120, '请填写第一节课的标题');
  return oneLessonCourse(common, title);
}

export function quickActivityPayload(fields: MainPublishFields, requireFuture: boolean) {
  const common = commonPart(fields);
  const start = Date.parse(fields.startsAt);
  // A pending creation is rebuilt with requireFuture false, since its start may have passed by
  // then; a date that parses is enough there.
  ensure(requireFuture ? isAhead(fields.startsAt) : Number.isFinite(start), '请填写未来的活动开始时间');
  return oneTicketActivity(common, start, fields.location.trim(), quickCapacity(fields.capacity));
}

/** The body that creates what the quick form describes. A pending creation is only read while this stays as it is. */
export const mainPublishPayload = (kind: MainPublishKind, fields: MainPublishFields, requireFuture = true) =>
  kind === 'course' ? quickCoursePayload(fields) : quickActivityPayload(fields, requireFuture);
