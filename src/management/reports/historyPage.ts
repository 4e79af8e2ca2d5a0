/*
 * Reads one page of member events or audit entries and holds it against the query that asked for
 * it. Both kinds go through `readPage`, which checks the paging values and the items, with item
 * shapes built from the query so that records of another community are refused. Member events must
 * also bring a scope saying what they cover. Audit snapshots are reduced to displayable changes
 * before they are handed on.
 */
import { haveDistinctIds } from '../../core/areDistinct';
import { isIsoDateTime } from '../../core/dateTime';
import { isUuidText, nativeEntityId } from '../../core/ids';
import { isRecord, recordOf } from '../../core/json';
import { validateAndroidListPage } from '../../core/paging/listReply';
import type { Page } from '../../core/paging/pages';
import { type Checked, is, type Shape } from '../../core/shape';
import { isFilledText } from '../../core/text';
import { type AuditChange, auditChanges } from './auditChanges';
import { CommunityReportScopeError, incompleteReport } from './reportErrors';

/** What was asked for. The filter is a member's id or the beginning of an action, and may be empty. */
export interface HistoryQuery {
  communityId: string;
  filter: string;
  page: number;
  pageSize: number;
}

/**
 * Letter case is ignored, because one UUID can be written in either case.
 */
const sameRecordId = (id: string) =>
  is.either(isUuidText).where((one) => one.toLowerCase() === id.toLowerCase());

const deed = {
  action: isFilledText,
  actorNickname: isFilledText,
  createdAt: isIsoDateTime,
  id: is.either(isFilledText).where((id) => nativeEntityId(id) === id),
};

/**
 * The scope must match in both directions: null when no member was asked for, and that very member
 * otherwise.
 */
const scopeOf = (communityId: string, memberUserId: string | null) =>
  is.record({
    version: is.equal(1),
    communityId: sameRecordId(communityId),
    memberUserId: is.either(memberUserId === null ? is.equal(null) : sameRecordId(memberUserId)),
  });

/**
 * With a filter, each event must be about that member; without one, the id may be null. The prefix
 * has no closing dot, so `community.member.updated` and `community.membership.left` both pass,
 * while `community.plan.activated` doesn't.
 */
const memberEventOf = ({ communityId, filter }: HistoryQuery) =>
  is
    .record({
      ...deed,
      memberNickname: isFilledText,
      communityId: sameRecordId(communityId),
      memberUserId: is.either(filter ? sameRecordId(filter) : is.nullable(isUuidText)),
    })
    .where(({ action }) => action.startsWith('community.member'));

/**
 * The community id has to match exactly here, whereas member events ignore its letter case.
 */
const auditEntryOf = ({ communityId }: HistoryQuery) =>
  is.record({
    ...deed,
    communityId: is.equal(communityId),
    targetType: isFilledText,
    reason: is.nullable(is.string),
    before: is.nullable(isRecord),
    after: is.nullable(isRecord),
  });

export type MemberEventScope = Checked<typeof scopeOf>;
export type MemberEventRecord = Checked<typeof memberEventOf>;
/**
 * The raw snapshots are left out, so views work with the prepared `changes`. The presence of that
 * field is also how the card recognises an audit record.
 */
export type AuditRecord = Omit<Checked<typeof auditEntryOf>, 'communityId' | 'before' | 'after'> & {
  changes: AuditChange[];
};
export type HistoryRecord = MemberEventRecord | AuditRecord;
export type CommunityReportPage = Page<HistoryRecord> & { scope?: MemberEventScope };

function readPage<Item extends { id: string }>(
  reply: unknown,
  query: HistoryQuery,
  item: Shape<Item>,
): Page<Item> {
  const { page, pageSize } = query;
  if (!isRecord(reply)) throw incompleteReport();
  // Runs before the shape check and can throw with its own wording.
  validateAndroidListPage(reply, page);
  // The paging values must echo the query. Ids may not repeat within a page, as the view uses them
  // as keys and to mark the open card.
  return is
    .record({
      page: is.equal(page),
      pageSize: is.equal(pageSize),
      total: is.integer(0),
      items: is.list(item, 0, pageSize),
    })
    .where(({ items }) => haveDistinctIds(items))
    .require(reply, incompleteReport);
}

export const readMemberEventScope = (reply: unknown, communityId: string, memberUserId: string | null) =>
  scopeOf(communityId, memberUserId).require(recordOf(reply).scope, () => new CommunityReportScopeError());

/**
 * The scope is proved before the items are read. A fault in the page itself, even a wrong page
 * number, ends in the same scope error, which the view takes as a reason to hide the records it
 * already has.
 */
export function readMemberEventPage(reply: unknown, query: HistoryQuery): CommunityReportPage {
  // An empty filter turns into null, the value the scope must then hold.
  const scope = readMemberEventScope(reply, query.communityId, query.filter || null);
  try {
    return { ...readPage(reply, query, memberEventOf(query)), scope };
  } catch {
    throw new CommunityReportScopeError();
  }
}

export function readAuditPage(reply: unknown, query: HistoryQuery): CommunityReportPage {
  const page = readPage(reply, query, auditEntryOf(query));
  // A null snapshot counts as empty. With `before` null and `after` `{ role: 'admin' }`, the
  // change reads `未设置` and then `管理员`. The community id has served its check and is dropped.
  const items = page.items.map(({ communityId: _, before, after, ...entry }) => ({
    ...entry,
    changes: auditChanges(before ?? {}, after ?? {}),
  }));
  return { ...page, items };
}
