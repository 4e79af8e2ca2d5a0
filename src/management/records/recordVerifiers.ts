/*
 * Checks that a reply is the one that was asked for: the right community, period, page, member or
 * filter. The analytics and member event checks return the reply as it came, the audit check
 * returns nothing, and all three throw when something doesn't fit. Both log checks share `pageAt`
 * for the paging arithmetic.
 */
import { areDistinct, haveDistinctIds } from '../../core/areDistinct';
import { isDateTime } from '../../core/dateTime';
import { isRecord, isSafeInteger, type JsonRecord, recordOf } from '../../core/json';
import { is } from '../../core/shape';

export const memberEventScopeMessage = '暂时无法确认这些记录，请稍后再试';

export class MemberEventScopeError extends Error {
  constructor() {
    super(memberEventScopeMessage);
  }
}

/** Single figures aren't checked: the formats show what they can. */
export function verifyCommunityAnalytics(reply: unknown, communityId: string, days: number): JsonRecord {
  const analytics = recordOf(reply);
  const { overview, rmb, diamonds, generatedAt, courses, activities, trend } = analytics;
  if (analytics.communityId !== communityId || !overview || !rmb || !diamonds || !isDateTime(generatedAt)) {
    throw new Error('统计结果与当前社群不匹配或数据不完整');
  }
  if (analytics.periodDays !== days) throw new Error('统计时段尚未确认，请重新读取');
  // The detail lists may be left out, but one that is present must be an array; null fails too.
  if (![courses, activities, trend].every((rows) => rows === undefined || Array.isArray(rows))) {
    throw new Error('统计明细暂时无法读取');
  }
  return analytics;
}

/**
 * An empty page is accepted when it lies past the end. For page 2 of size 10, a total of 10 allows
 * no items, but a total of 11 means that one is lacking and fails.
 */
const pageAt = (page: number, pageSize: number) =>
  is
    .record({
      page: is.equal(page),
      pageSize: is.equal(pageSize),
      total: is.integer(0),
      items: is.list(is.readBy(recordOf), 0, pageSize),
    })
    .where(
      ({ items, total }) => total >= items.length && (items.length > 0 || total <= (page - 1) * pageSize),
    );

const identifier = is.text(1, 128).where((text) => text === text.trim());
const sameAs = (id: string) => identifier.where((text) => text.toLowerCase() === id.toLowerCase());

export function verifyIOSMemberEventPage(
  reply: unknown,
  communityId: string,
  memberUserId: string | null,
  page: number,
  pageSize: number,
): JsonRecord {
  // With a member given, scope and events must name that member. Without one, the scope must say
  // null, while events may carry any valid identifier or null.
  const member = memberUserId === null ? null : sameAs(memberUserId);
  const scope = is.record({
    version: is.equal(1),
    communityId: sameAs(communityId),
    memberUserId: is.either(member ?? is.equal(null)),
  });
  const event = is.record({
    id: identifier,
    communityId: sameAs(communityId),
    memberUserId: is.either(member ?? is.nullable(identifier)),
    memberNickname: is.string,
    actorNickname: is.string,
    action: is.matching(/^community\.member/),
    createdAt: isDateTime,
  });
  const events = is.list(event).where((all) => areDistinct(all.map(({ id }) => id.toLowerCase())));

  const isInBounds = isSafeInteger(page, 1) && isSafeInteger(pageSize, 1, 100);
  if (!isInBounds || !isRecord(reply) || !scope.read(reply.scope)) throw new MemberEventScopeError();
  if (!pageAt(page, pageSize).read(reply) || !events.read(reply.items)) throw new MemberEventScopeError();
  return reply;
}

export function verifyCommunityAuditPage(
  reply: unknown,
  communityId: string,
  page: number,
  pageSize: number,
  filter: string,
): void {
  const { items } = pageAt(page, pageSize).require(reply, () => new Error('审计页码或记录数量尚未确认'));
  // The filter is a case-insensitive part of the action, so `COMMUNITY.member` accepts
  // `community.member.updated`, and an empty filter accepts every action.
  const entry = is.record({
    id: is.text(1, Infinity),
    communityId: is.equal(communityId),
    action: is.string.where((action) => action.toLowerCase().includes(filter.toLowerCase())),
    actorNickname: is.string,
    createdAt: isDateTime,
  });
  is.list(entry)
    .where(haveDistinctIds)
    .require(items, () => new Error('审计记录不属于当前社群或筛选条件'));
}
