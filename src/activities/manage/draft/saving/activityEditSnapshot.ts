import { nativeEntityId } from '../../../../core/ids';
import { isSameJson } from '../../../../core/journal/fingerprints';
import { isOneOf } from '../../../../core/json';
import { NonpaymentInputError } from '../../../../core/messages/inputErrors';
import { typedYuan } from '../../../../core/money';
import { textOf } from '../../../../core/text';
import { type ActivityDraft, type DraftTicket, MAX_CAPACITY, MAX_PRICE_MINOR } from '../activityDraft';
import { activityEditPayload } from '../activityEditPayload';
import { countWithin, draftRecord, normalTime } from '../draftValues';
import { registrationField } from '../registrationField';

const REASONS = ['editable', 'activity_not_draft', 'registration_history'] as const;

/** The organiser's view of an activity, as it's read for editing. */
export interface ActivityEditSnapshot {
  id: string;
  communityId: string;
  /** Every write sends it back as `expectedUpdatedAt`. */
  version: string;
  status: string;
  canSave: boolean;
  reason: (typeof REASONS)[number];
  draft: ActivityDraft;
}

function draftTicket(value: unknown): DraftTicket {
  const ticket = draftRecord(value);
  return {
    id: nativeEntityId(ticket.id),
    name: textOf(ticket.name),
    price: typedYuan(countWithin(ticket.priceMinor, 0, MAX_PRICE_MINOR)),
    capacity: String(countWithin(ticket.capacity, 1, MAX_CAPACITY)),
  };
}

function draftOf(activity: Record<string, unknown>): ActivityDraft {
  if (!Array.isArray(activity.tickets)) throw new NonpaymentInputError('活动票种无法核对');
  const { registrationFields: fields } = activity;
  const read = {
    startsAt: normalTime(activity.startsAt),
    endsAt: normalTime(activity.endsAt),
    registrationEndsAt: normalTime(activity.registrationEndsAt),
    registrationFields: Array.isArray(fields) ? fields.map(registrationField) : [],
    tickets: activity.tickets.map(draftTicket),
  };
  const payload = activityEditPayload({ ...activity, posterUrl: activity.posterUrl ?? '', ...read });
  if (!Array.isArray(fields)) throw new NonpaymentInputError('活动报名字段无法核对');
  const { title, description, posterUrl = '', ...rest } = payload;
  return { title, description, posterUrl, ...rest, tickets: read.tickets };
}

export function readActivityEditSnapshot(
  reply: unknown,
  activityId: string,
  communityId: string,
): ActivityEditSnapshot {
  const activity = draftRecord(reply);
  const { canSave, reason, expectedUpdatedAt } = draftRecord(activity.draftEditing);
  const { status } = activity;
  if (
    activity.id !== activityId ||
    activity.communityId !== communityId ||
    typeof status !== 'string' ||
    typeof canSave !== 'boolean' ||
    !isOneOf(REASONS, reason)
  ) {
    throw new NonpaymentInputError('活动归属或编辑权限已变化，请重新进入');
  }
  const version = normalTime(expectedUpdatedAt);
  if (version !== expectedUpdatedAt || normalTime(activity.updatedAt) !== version) {
    throw new NonpaymentInputError('活动版本无法核对，请重新加载');
  }
  if (canSave !== (reason === 'editable') || (canSave && status !== 'draft' && status !== 'rejected')) {
    throw new NonpaymentInputError('活动编辑权限无法核对');
  }
  return { id: activityId, communityId, version, status, canSave, reason, draft: draftOf(activity) };
}

/** Whether the server holds what a draft says. A ticket without an id stands for the one at its position. */
export function matches(snapshot: ActivityEditSnapshot, draft: ActivityDraft): boolean {
  const held = activityEditPayload(snapshot.draft);
  const given = activityEditPayload(draft);
  const tickets = given.tickets.map((ticket, index) => ({ id: held.tickets[index]?.id, ...ticket }));
  return isSameJson(held, { ...given, tickets });
}

/** Whether nothing was changed between two reads. */
export const isSameRevision = (a: ActivityEditSnapshot, b: ActivityEditSnapshot): boolean =>
  a.version === b.version && isSameJson(a.draft, b.draft);
