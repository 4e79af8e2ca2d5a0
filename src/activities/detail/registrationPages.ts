/*
 * Checks one page of registrations against the page that was asked for, then joins it to the pages
 * read before. A reader takes page 1 first and passes each lookup on with the next page, until the
 * lookup is complete.
 */
import { haveDistinctIds } from '../../core/areDistinct';
import { paidPostUuid } from '../../core/ids';
import { itemCountOf, pagesOf } from '../../core/paging/checkedPage';
import { type Checked, is } from '../../core/shape';
import { REGISTRATION_STATUSES } from '../registration/registrationStatus';
import { detailFault } from './activityDetail';
import { filledText } from './replyRules';

export const REGISTRATION_PAGE_SIZE = 20;

const checkinCode = is.nullable(filledText(128));

const summary = is.record({
  id: is.readBy(paidPostUuid),
  activityId: is.readBy(paidPostUuid),
  status: is.oneOf(REGISTRATION_STATUSES),
  amountMinor: is.integer(0),
  checkinCode: is.readBy((code) => checkinCode.require(code ?? null, detailFault)),
});

export type ActivityRegistrationSummary = Checked<typeof summary>;

export interface RegistrationPage {
  items: ActivityRegistrationSummary[];
  total: number;
  page: number;
  hasMore: boolean;
}

/** The pages read so far. Only a complete one proves that the member has no registration. */
export interface RegistrationLookup extends Omit<RegistrationPage, 'hasMore'> {
  complete: boolean;
}

export function readRegistrationPage(reply: unknown, page: number): RegistrationPage {
  const size = REGISTRATION_PAGE_SIZE;
  const { items, total, pageCount } = is
    .record({
      total: is.integer(0),
      page: is.optional(is.equal(page)),
      pageSize: is.optional(is.equal(size)),
      pageCount: is.optional(is.integer()),
      items: is.list(summary).where(haveDistinctIds),
    })
    .require(reply, detailFault);
  const pages = pagesOf(total, size);
  // With a total of 45, pages 1 and 2 must hold 20 items each and page 3 the last 5.
  const isWhole = items.length === itemCountOf({ page, pageSize: size, total });
  if (page > pages || (pageCount ?? pages) !== pages || !isWhole) throw detailFault();
  return { items, total, page, hasMore: page < pages };
}

/** Refuses a list that has changed between two pages, since a registration could have slipped between them. */
export function appendAndroidActivityRegistrations(
  previous: RegistrationLookup | null,
  { items: added, total, page, hasMore }: RegistrationPage,
): RegistrationLookup {
  // The new page must be the very next one, under an unchanged total, after a lookup that wasn't
  // complete.
  const follows = previous?.page === page - 1 && !previous.complete && previous.total === total;
  if (page !== 1 && !follows) throw detailFault();
  // Page 1 starts afresh, whatever was read before.
  const items = follows ? [...previous.items, ...added] : added;
  const complete = !hasMore && items.length === total;
  // Ids must differ across pages too. With a total of 45 the count grows 20, 40, 45, and a last
  // page that ends short of the total is refused.
  if (!haveDistinctIds(items) || items.length > total || !(hasMore || complete)) throw detailFault();
  return { items, total, page, complete };
}
