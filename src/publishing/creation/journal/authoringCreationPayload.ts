import { isRecord, type JsonRecord } from '../../../core/json';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { is } from '../../../core/shape';
import { isFilledText } from '../../../core/text';
import { plainCopy } from './plainCopy';

export type CreationKind = 'activity' | 'course';

const COMMON_FIELDS = ['title', 'description', 'status', 'merchantDeliveryIntent'];
const OWN_FIELDS: Record<CreationKind, readonly string[]> = {
  activity: [
    'posterUrl',
    'mode',
    'location',
    'startsAt',
    'endsAt',
    'registrationEndsAt',
    'waitlistEnabled',
    'registrationFields',
    'tickets',
  ],
  course: [
    'category',
    'coverUrl',
    'priceMinor',
    'validityDays',
    'deliveryDueAt',
    'plannedLessonCount',
    'chapters',
  ],
};

const money = is.integer(0, 100_000_000);
const time = is.string.where((text) => !Number.isNaN(Date.parse(text)));

const heading = is.record({
  title: is.text(0, 160).where((title) => title.trim().length >= 2),
  description: is.filled(10_000),
  status: is.oneOf(['draft', 'published']),
});
const activity = is.record({
  mode: is.oneOf(['online', 'offline']),
  location: is.text(0, 500),
  startsAt: time,
  endsAt: time,
  registrationEndsAt: time,
  tickets: is.list(is.unknown, 1, 10),
});
const tickets = is.list(
  is.record({ name: isFilledText, priceMinor: money, capacity: is.integer(1, 100_000) }),
);
const course = is.record({ priceMinor: money, chapters: is.list(is.unknown, 0, 50) });

/** The checked copy of a creation's body, with its fields in the order given. */
export function authoringCreationPayload(kind: CreationKind, given: unknown): JsonRecord {
  const body = plainCopy(given);
  const isKnown = (name: string) => COMMON_FIELDS.includes(name) || OWN_FIELDS[kind].includes(name);
  if (!isRecord(body) || !Object.keys(body).every(isKnown)) {
    throw new NonpaymentInputError('创建资料包含不支持的字段，请检查后再试');
  }
  heading.require(body, refusal('请检查名称、介绍和保存方式'));
  if (kind === 'course') {
    course.require(body, refusal('请检查课程价格和章节'));
  } else {
    activity.require(body, refusal('请检查活动时间、地点和票种'));
    tickets.require(body.tickets, refusal('请检查票种名称、价格和名额'));
  }
  return body;
}
