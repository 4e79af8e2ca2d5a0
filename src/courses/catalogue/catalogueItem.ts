import { androidDateTime } from '../../core/dateTime';
import { nativeEntityId } from '../../core/ids';
import { isSafeInteger, type JsonRecord, recordOf } from '../../core/json';
import { labelFor } from '../../core/labels';
import { UserInputError } from '../../core/messages/inputErrors';
import { androidPriceRangeLabel, yuanText } from '../../core/money';
import { isFilledText } from '../../core/text';

export type AndroidCatalogKind = 'courses' | 'activities';

export interface AndroidCatalogItem {
  id: string;
  communityId: string;
  title: string;
  description: string;
  kind: AndroidCatalogKind;
  /** Lines ready to be shown. */
  details: string[];
}

export const isCatalogKind = (kind: unknown): kind is AndroidCatalogKind =>
  kind === 'courses' || kind === 'activities';

/** A course or an activity as the lists of the catalogue show it. */
export function readAndroidCatalogItem(item: unknown, kind: AndroidCatalogKind): AndroidCatalogItem {
  if (!isCatalogKind(kind)) throw new UserInputError('目录类型暂不可用');
  const record = recordOf(item);
  const { id, communityId, title, description } = record;
  if (
    !isFilledText(id) ||
    !isFilledText(communityId) ||
    !isFilledText(title) ||
    typeof description !== 'string'
  ) {
    throw new UserInputError('目录信息暂不完整，请重新加载');
  }
  return {
    id: nativeEntityId(id),
    communityId: nativeEntityId(communityId),
    title,
    description,
    kind,
    details: kind === 'courses' ? courseDetails(record) : activityDetails(record),
  };
}

function courseDetails({ priceMinor, lessonCount, learnerCount }: JsonRecord): string[] {
  const details = [
    isSafeInteger(lessonCount, 0) ? `${lessonCount} 节课` : '课时数待确认',
    isSafeInteger(learnerCount, 0) ? `${learnerCount} 人学习` : '学习人数待确认',
  ];
  if (!isSafeInteger(priceMinor, 0)) return details;
  return [priceMinor === 0 ? '免费课程' : `课程标价 ${yuanText(priceMinor)}`, ...details];
}

const MODES = { online: '线上活动', offline: '线下活动' };

function activityDetails({ mode, location, startsAt, tickets }: JsonRecord): string[] {
  const start = androidDateTime(startsAt);
  const details = [
    labelFor(MODES, mode, '活动形式待确认'),
    isFilledText(location) ? location : '地点待确认',
    start === '时间待确认' ? start : `开始时间：${start}`,
  ];
  const prices = Array.isArray(tickets) ? tickets.map((ticket) => recordOf(ticket).priceMinor) : [];
  if (!prices.length || !prices.every((price) => isSafeInteger(price, 0))) return details;
  const highest = Math.max(...prices);
  const price = highest === 0 ? '免费票种' : androidPriceRangeLabel(Math.min(...prices), highest);
  return price ? [...details, price] : details;
}
