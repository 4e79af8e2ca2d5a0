import { areDistinct } from '../../../core/areDistinct';
import { nativeEntityId } from '../../../core/ids';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { is } from '../../../core/shape';
import { ACTIVITY_MODES, type ActivityDraft, MAX_CAPACITY, MAX_FIELDS, MAX_TICKETS } from './activityDraft';
import {
  activityEditPrice,
  countWithin,
  draftRecord,
  isCapacityText,
  isPosterAddress,
  normalTime,
  trimmedText,
} from './draftValues';
import { registrationField } from './registrationField';

export interface PayloadTicket {
  id?: string;
  name: string;
  priceMinor: number;
  capacity: number;
}

/** An activity as the server takes it. */
export interface ActivityEditPayload extends Omit<ActivityDraft, 'posterUrl' | 'tickets'> {
  posterUrl?: string;
  tickets: PayloadTicket[];
}

function payloadTicket(value: unknown): PayloadTicket {
  const ticket = draftRecord(value);
  const capacity = trimmedText(ticket.capacity, 1, 6);
  if (!isCapacityText(capacity)) throw new NonpaymentInputError('票种名额须为正整数');
  return {
    ...(ticket.id !== undefined && { id: nativeEntityId(ticket.id) }),
    name: trimmedText(ticket.name, 1, 80),
    priceMinor: activityEditPrice(trimmedText(ticket.price, 1, 16)),
    capacity: countWithin(Number(capacity), 1, MAX_CAPACITY),
  };
}

const outline = is.record({
  mode: is.oneOf(ACTIVITY_MODES),
  waitlistEnabled: is.boolean,
  tickets: is.list(is.unknown, 1, MAX_TICKETS),
  registrationFields: is.list(is.unknown, 0, MAX_FIELDS),
});

/** The payload of a draft, be it typed, stored or the server's. The first rule that it breaks is thrown. */
export function activityEditPayload(value: unknown): ActivityEditPayload {
  const draft = draftRecord(value);
  const parts = outline.require(draft, refusal('请检查活动形式、票种和报名字段数量'));

  const posterUrl = trimmedText(draft.posterUrl, 0, 2000);
  if (posterUrl && !isPosterAddress(posterUrl)) throw new NonpaymentInputError('海报须为有效的 HTTPS 地址');

  const startsAt = normalTime(draft.startsAt);
  const endsAt = normalTime(draft.endsAt);
  const registrationEndsAt = normalTime(draft.registrationEndsAt);
  if (startsAt >= endsAt || registrationEndsAt > startsAt) {
    throw new NonpaymentInputError('结束时间须晚于开始时间，报名截止不能晚于开始时间');
  }

  const registrationFields = parts.registrationFields.map(registrationField);
  if (!areDistinct(registrationFields.map(({ key }) => key))) {
    throw new NonpaymentInputError('报名字段标识不能重复');
  }

  const tickets = parts.tickets.map(payloadTicket);
  if (!areDistinct(tickets.flatMap(({ id }) => id ?? []))) {
    throw new NonpaymentInputError('不能重复使用同一个票种编号');
  }

  return {
    title: trimmedText(draft.title, 2, 160),
    description: trimmedText(draft.description, 1, 10_000),
    ...(posterUrl !== '' && { posterUrl }),
    mode: parts.mode,
    location: trimmedText(draft.location, 0, 500),
    startsAt,
    endsAt,
    registrationEndsAt,
    waitlistEnabled: parts.waitlistEnabled,
    registrationFields,
    tickets,
  };
}

/** A new activity also needs a place, and a registration that ends before it starts. */
export function activityCreationPayload(draft: ActivityDraft): ActivityEditPayload {
  const payload = activityEditPayload(draft);
  if (payload.location === '') {
    throw new NonpaymentInputError(payload.mode === 'offline' ? '请填写活动地点' : '请填写线上入口说明');
  }
  if (payload.registrationEndsAt >= payload.startsAt) {
    throw new NonpaymentInputError('报名截止时间必须早于活动开始时间');
  }
  return payload;
}
