/*
 * Turns a draft into the lines of text shown in a preview. Input may be unfinished, so nothing is
 * thrown for it: an empty value reads as still to be filled in, an invalid one as needing a check,
 * and a valid one is shown. The exported helpers take unknown values and a label, and
 * `activityPreviewDetails` puts the lines in their fixed order.
 */
import { MAX_CAPACITY, MAX_PRICE_MINOR } from '../../../activities/manage/draft/activityDraft';
import { shortDateTime } from '../../../core/dateTime';
import { labelFor } from '../../../core/labels';
import { yuanToFen } from '../../../core/money';
import { isFilledText, textOf } from '../../../core/text';
import { isTypedCount } from '../../../courses/authoring/typedCount';
import { fieldTypeLabel } from '../activityLabels';
import { zonedInstant } from '../activitySchedule';
import { type DraftField, type DraftTicket, hasOptions, type IOSActivityDraft } from './activityDraft';

const UNFILLED = '待填写';

/**
 * Null and undefined count as empty, as does text of spaces only. A number is never empty, so 0
 * goes on to the range check.
 */
const isEmpty = (value: unknown) => typeof (value ?? '') === 'string' && !isFilledText(value);
const typed = (value: unknown) => (typeof value === 'number' ? String(value) : textOf(value));
const filledOr = (text: string, otherwise: string) => (isFilledText(text) ? text : otherwise);

export function previewDate(value: unknown, label: string, empty = UNFILLED): string {
  if (isEmpty(value)) return `${label}：${empty}`;
  // A date that does not exist, such as 2025-02-30T10:00+08:00, gives no instant and asks for a
  // check.
  const instant = zonedInstant(textOf(value));
  return `${label}：${instant ? shortDateTime(instant) : '请检查日期'}`;
}

export function previewAmount(value: unknown, label: string): string {
  if (isEmpty(value)) return `${label}：${UNFILLED}`;
  const text = typed(value);
  // The conversion only tests the amount; the text is shown as typed, so '0.5' reads 0.5 元 and
  // '01' asks for a check. The comparison is with null because a free ticket converts to 0.
  return `${label}：${yuanToFen(text, { max: MAX_PRICE_MINOR }) === null ? '请检查金额' : `${text} 元`}`;
}

export function previewCount(
  value: unknown,
  label: string,
  unit: string,
  max: number,
  min = 1,
  empty = UNFILLED,
): string {
  if (isEmpty(value)) return `${label}：${empty}`;
  const text = typed(value);

  // Leading zeros are accepted and kept: '007' reads 007 人. With the default minimum of 1, '0'
  // asks for a check.
  return `${label}：${isTypedCount(text, min, max) ? `${text} ${unit}` : '请检查数量'}`;
}

const ticketLine = ({ name, price, capacity }: DraftTicket) =>
  [
    filledOr(name, '票种名称待填写'),
    previewAmount(price, '票价'),
    previewCount(capacity, '名额', '人', MAX_CAPACITY),
  ].join(' · ');

const orElse = (lines: string[], none: string) => (lines.length > 0 ? lines : [none]);

/**
 * Options are listed only for types that use them, so leftovers on a text question stay hidden. A
 * choice question without options gets one line saying they are missing.
 */
function questionLines(field: DraftField, index: number): string[] {
  const { label, type, required, placeholder } = field;
  const kind = labelFor(fieldTypeLabel, type, '类型待确认');
  const options = field.options.map((option, at) => `选项 ${at + 1}：${filledOr(option, UNFILLED)}`);
  return [
    `报名项 ${index + 1}：${filledOr(label, '名称待填写')} · ${kind} · ${required ? '必填' : '选填'}`,
    ...(isFilledText(placeholder) ? [`填写提示：${placeholder}`] : []),
    ...(hasOptions(field) ? orElse(options, '选项：待填写') : []),
  ];
}

export const activityPreviewDetails = (draft: IOSActivityDraft): string[] => [
  draft.mode === 'offline' ? '线下活动' : '线上活动',
  filledOr(draft.location, '活动地点或参与方式：待填写'),
  previewDate(draft.startsAt, '开始时间'),
  previewDate(draft.endsAt, '结束时间'),
  previewDate(draft.registrationEndsAt, '报名截止'),
  draft.waitlistEnabled ? '候补：已开启' : '候补：已关闭',
  ...orElse(draft.tickets.map(ticketLine), '票种：待配置'),
  '姓名、手机号：必填基础项',
  ...orElse(draft.registrationFields.flatMap(questionLines), '报名表：未添加额外问题'),
];
