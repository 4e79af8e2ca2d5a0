import { androidDateTime } from '../../../core/dateTime';
import { yuanText, yuanToFen } from '../../../core/money';
import {
  type ActivityDraft,
  type DraftTicket,
  FIELD_TYPE_LABELS,
  MAX_CAPACITY,
  MAX_PRICE_MINOR,
  type RegistrationField,
} from './activityDraft';
import { isCapacityText, isPosterAddress } from './draftValues';

const localTime = (time: string) => `${androidDateTime(time)}（设备本地时间）`;

function ticketLine({ name, price, capacity }: DraftTicket): string {
  const minor = yuanToFen(price.trim(), { max: MAX_PRICE_MINOR });
  return [
    name.trim() || '名称待填写',
    minor === null ? '价格待填写' : yuanText(minor),
    isCapacityText(capacity) && Number(capacity) <= MAX_CAPACITY ? `${capacity}名` : '名额待填写',
  ].join(' · ');
}

function fieldLine({ label, required, type, placeholder, options }: RegistrationField): string {
  const hint = placeholder.trim();
  const choices = options.map((option) => option.trim()).filter(Boolean);
  return [
    `${label.trim() || '名称待填写'}（${required ? '必填' : '选填'} · ${FIELD_TYPE_LABELS[type]}）`,
    ...(hint ? [`填写提示：${hint}`] : []),
    ...(choices.length > 0 ? [`选项：${choices.join('、')}`] : []),
  ].join('；');
}

/** What the preview shows of a draft, however little of it is filled in. */
export function activityDraftPreview(draft: ActivityDraft) {
  const { posterUrl, tickets, registrationFields: fields } = draft;
  const hasPoster = isPosterAddress(posterUrl);
  const withoutPoster = posterUrl ? '地址需检查' : '未添加';
  return {
    title: draft.title,
    body: draft.description,
    images: hasPoster ? [{ uri: posterUrl, fileName: '活动海报' }] : [],
    details: [
      { label: '活动形式', value: draft.mode === 'online' ? '线上活动' : '线下活动' },
      { label: '活动地点或参加方式', value: draft.location.trim() },
      { label: '开始时间', value: localTime(draft.startsAt) },
      { label: '结束时间', value: localTime(draft.endsAt) },
      { label: '报名截止时间', value: localTime(draft.registrationEndsAt) },
      { label: '候补', value: draft.waitlistEnabled ? '开启' : '关闭' },
      { label: '海报', value: hasPoster ? '已添加' : withoutPoster },
      ...tickets.map((ticket, index) => ({ label: `票种${index + 1}`, value: ticketLine(ticket) })),
      ...fields.map((field, index) => ({ label: `报名项${index + 1}`, value: fieldLine(field) })),
      ...(fields.length === 0 ? [{ label: '报名信息', value: '无额外填写项' }] : []),
    ],
  };
}
