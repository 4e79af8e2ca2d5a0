import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { type Checked, is } from '../../core/shape';
import { incompleteMember, MEMBER_ROLES, MEMBER_STATUSES, membersOf } from './communityMember';

const memberQuery = is.record({
  page: is.integer(1, 100_000),
  pageSize: is.integer(1, 100),
  q: is.optional(is.string.where((text) => text.trim().length <= 100)),
  role: is.optional(is.keyOf(MEMBER_ROLES)),
  status: is.optional(is.keyOf(MEMBER_STATUSES)),
});

export type MemberQuery = Checked<typeof memberQuery>;
export type MemberFilters = Omit<MemberQuery, 'page' | 'pageSize'>;

export function memberQueryText(query: MemberQuery): string {
  const { page, pageSize, q, role, status } = memberQuery.require(
    query,
    () => new NonpaymentInputError('筛选条件无效，请重新选择'),
  );
  const parts = Object.entries({ page, pageSize, q: q?.trim(), role, status });
  return new URLSearchParams(
    parts.filter(([, value]) => value).map(([name, value]): [string, string] => [name, String(value)]),
  ).toString();
}

export const readMemberPage = (reply: unknown, communityId: string, { page, pageSize }: MemberQuery) =>
  is
    .record({
      items: membersOf(communityId, pageSize),
      total: is.integer(0),
      page: is.equal(page),
      pageSize: is.equal(pageSize),
    })
    .where(({ items, total }) => total >= items.length && (page > 1 || total === 0 || items.length > 0))
    .require(reply, incompleteMember);
