import { haveDistinctIds } from '../../core/areDistinct';
import { isUuidText } from '../../core/ids';
import { isRecord, type JsonRecord } from '../../core/json';
import { mergePageById } from '../../core/paging/pages';
import { is } from '../../core/shape';

export const CODE_STATUSES = { active: '可用', reserved: '已锁定', redeemed: '已使用', disabled: '已停用' };
export const CHOICES_PER_PAGE = 10;

/** Something that an operator can pick. Only codes and promoters have a status. */
export interface RedemptionChoice {
  id: string;
  title: string;
  status?: keyof typeof CODE_STATUSES;
}

export interface ChoicePage {
  items: RedemptionChoice[];
  page: number;
  total: number;
  hasMore: boolean;
}

export type ChoiceReader = (item: JsonRecord) => RedemptionChoice;

const badChoice = () => new Error('请重新加载可选内容后再试');

export function serverRecord(value: unknown): JsonRecord {
  if (!isRecord(value)) throw new Error('服务器记录不完整，请重新加载');
  return value;
}

export const choiceId = (value: unknown): string => is.either(isUuidText).require(value, badChoice);

const choiceOf = (id: unknown, title: unknown): RedemptionChoice => ({
  id: choiceId(id),
  title: is.filled(500).require(title, badChoice),
});

export function readTarget(item: JsonRecord, communityId: string): RedemptionChoice {
  if (item.communityId !== communityId) throw new Error('兑换对象不属于当前社群');
  return choiceOf(item.id, item.title);
}

export function ticketsOf({ tickets }: JsonRecord): JsonRecord[] {
  if (!Array.isArray(tickets)) throw new Error('活动票种不完整');
  return tickets.map(serverRecord);
}

export const readTicket: ChoiceReader = ({ id, name }) => choiceOf(id, name);

export function readPromoterChoice(item: JsonRecord, communityId: string): RedemptionChoice {
  const { userId, nickname, status } = is
    .exact({
      promoterId: isUuidText,
      communityId: is.equal(communityId),
      userId: is.unknown,
      nickname: is.unknown,
      status: is.equal('active'),
    })
    .require(item, () => new Error('推广员授权记录无效'));
  return { ...choiceOf(userId, nickname), status };
}

/** Only the end of the code is kept. */
export function readCodeChoice(item: JsonRecord, batchId: string): RedemptionChoice {
  const { code, status } = is
    .record({ batchId: is.equal(batchId), status: is.keyOf(CODE_STATUSES), code: is.text(4, Infinity) })
    .require(item, () => new Error('兑换码状态记录无效'));
  return { id: choiceId(item.id), title: `兑换码 ····${code.slice(-4)}`, status };
}

export function readChoicePage(reply: unknown, page: number, read: ChoiceReader): ChoicePage {
  const lacking = () => new Error('分页记录不完整，请重新加载');
  const { items: entries, total } = is
    .record({
      page: is.equal(page),
      pageSize: is.equal(CHOICES_PER_PAGE),
      items: is.list(is.unknown, 0, CHOICES_PER_PAGE),
      total: is.integer(0),
    })
    .where(({ items, total: all }) => all >= (page - 1) * CHOICES_PER_PAGE + items.length)
    .require(serverRecord(reply), lacking);
  const items = entries.map((entry) => read(serverRecord(entry)));
  if (!haveDistinctIds(items)) throw new Error('分页记录重复，请重新加载');
  const hasMore = page * CHOICES_PER_PAGE < total;
  if (hasMore && items.length !== CHOICES_PER_PAGE) throw lacking();
  return { items, page, total, hasMore };
}

/** A later page goes behind those that are shown. An entry that has moved on to it isn't listed twice. */
export function withPage(shown: ChoicePage | null, next: ChoicePage): ChoicePage {
  if (!shown || next.page === 1) return next;
  return { ...next, items: mergePageById(shown.items, next.items, ({ id }) => id) };
}
