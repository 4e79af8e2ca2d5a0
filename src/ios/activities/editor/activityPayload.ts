import {
  MAX_CAPACITY,
  MAX_FIELDS,
  MAX_PRICE_MINOR,
  MAX_TICKETS,
} from '../../../activities/manage/draft/activityDraft';
import { areDistinct } from '../../../core/areDistinct';
import { ensure } from '../../../core/ensure';
import { isSameJsonText } from '../../../core/json';
import { yuanToFen } from '../../../core/money';
import { scheduleOfActivity } from '../activitySchedule';
import type { ManagedActivityRecord } from '../managedActivity';
import {
  type DraftField,
  draftOfActivity,
  type DraftTicket,
  hasOptions,
  type IOSActivityDraft,
} from './activityDraft';

const fits = ({ length }: { length: number }, min: number, max: number) => length >= min && length <= max;

function sentTicket(ticket: DraftTicket) {
  const name = ticket.name.trim();
  const priceMinor = yuanToFen(ticket.price, { digits: 7 });
  ensure(
    fits(name, 1, 80) && priceMinor !== null && /^\d+$/.test(ticket.capacity),
    '请检查票种名称、价格及名额',
  );
  const capacity = Number(ticket.capacity);
  ensure(
    priceMinor <= MAX_PRICE_MINOR && capacity >= 1 && capacity <= MAX_CAPACITY,
    '票价或名额超过允许范围',
  );
  return { name, priceMinor, capacity };
}

function sentField(field: DraftField, index: number, all: DraftField[]) {
  const { key, type, required, placeholder = '' } = field;
  const label = field.label.trim();
  const hasOwnKey =
    /^[a-z][a-z0-9_]{1,39}$/.test(key) && all.findIndex((other) => other.key === key) === index;
  ensure(hasOwnKey && fits(label, 1, 60) && placeholder.length <= 120, '报名表信息不完整，请检查名称和类型');
  const options = field.options.map((option) => option.trim()).filter(Boolean);
  const isChoice = hasOptions(field);
  ensure(
    fits(options, isChoice ? 1 : 0, 20) && areDistinct(options),
    '选择字段须配置不重复的选项，最多 20 项',
  );
  return {
    key,
    label,
    type,
    required,
    ...(placeholder ? { placeholder } : {}),
    options: isChoice ? options : [],
  };
}

/** The body that creates or saves a draft. It throws the sentence of the first rule that is broken. */
export function activityPayload(draft: IOSActivityDraft) {
  const { posterUrl, mode, location, waitlistEnabled } = draft;
  const title = draft.title.trim();
  const description = draft.description.trim();
  ensure(
    fits(title, 2, 160) && fits(description, 1, 10_000) && location.length <= 500,
    '请检查活动名称、介绍与地点长度',
  );
  ensure(!posterUrl || /^https:\/\/\S+$/.test(posterUrl), '海报必须使用已上传的 HTTPS 图片');
  ensure(fits(draft.tickets, 1, MAX_TICKETS), '请配置 1 至 10 个票种');
  const tickets = draft.tickets.map(sentTicket);
  ensure(draft.registrationFields.length <= MAX_FIELDS, '最多设置 20 项报名字段');
  const registrationFields = draft.registrationFields.map(sentField);
  return {
    title,
    description,
    ...(posterUrl ? { posterUrl } : {}),
    mode,
    location: location.trim(),
    ...scheduleOfActivity(draft),
    waitlistEnabled,
    registrationFields,
    tickets,
    status: 'draft' as const,
  };
}
export type ActivityEditPayload = ReturnType<typeof activityPayload>;

export function incompleteDraft(draft: IOSActivityDraft): boolean {
  try {
    activityPayload(draft);
    return false;
  } catch {
    return true;
  }
}

export function assertActivitySaved(sent: ActivityEditPayload, activity: ManagedActivityRecord): void {
  const held = activityPayload(draftOfActivity(activity));
  ensure(activity.status === 'draft' && isSameJsonText(held, sent), '活动保存目标未确认，请重新读取核对');
}
