/*
 * Defines what a stored review may look like and derives the types from those shapes. An intent
 * holds the decision with the pending application it was made for; a history entry joins that
 * intent to the decided application and tells how it was learned. The journal shape ties both
 * lists to one owner, and a separate shape covers the older format. The application parser is
 * passed in, so stored applications go through the same check as server replies.
 */
import { haveDistinctIds } from '../../core/areDistinct';
import { isUuidText } from '../../core/ids';
import { type Checked, is } from '../../core/shape';
import { isFilledText } from '../../core/text';
import type { JoinApplication } from '../membership/joinApplication';

export type ReadApplication = (value: unknown) => JoinApplication;

export const joinDecision = is.oneOf(['approved', 'rejected'] as const);
export type JoinDecision = Checked<typeof joinDecision>;

export const MAX_REASON_LENGTH = 500;

/** An approval needs no reason. */
export function isReasonFor(decision: JoinDecision, reason: string): boolean {
  // Counted after trimming: " 满 " has length 1, too short for a rejection but allowed for an
  // approval.
  const { length } = reason.trim();
  return length <= MAX_REASON_LENGTH && (decision === 'approved' || length >= 2);
}

/**
 * The time must match as well as the id, because the same id with another time is another
 * application.
 */
export const isDecidedVersion = (current: JoinApplication, original: JoinApplication): boolean =>
  current.id === original.id && current.createdAt === original.createdAt && current.status !== 'pending';

/**
 * The id, time and nickname repeat those of `original` and must equal them. The reason must
 * already be trimmed, so `review` trims it before staging, and the application must have been
 * pending when the decision was made.
 */
export const intentOf = (parse: ReadApplication) =>
  is
    .record({
      id: is.string,
      createdAt: is.string,
      applicantNickname: is.string,
      decision: joinDecision,
      reason: is.string.where((reason) => reason === reason.trim()),
      original: is.readBy(parse),
    })
    .where(
      ({ original, ...intent }) =>
        intent.id === original.id &&
        intent.createdAt === original.createdAt &&
        intent.applicantNickname === original.applicantNickname &&
        original.status === 'pending' &&
        isReasonFor(intent.decision, intent.reason),
    );

/** A review that was written down before its request left, and whose outcome isn't proven. */
export type JoinReviewIntent = Checked<typeof intentOf>;

/**
 * The intent's `original` is the application as it was before the decision, so `current` is
 * compared with that and must no longer be pending.
 */
const historyEntryOf = (parse: ReadApplication) =>
  is
    .record({
      original: intentOf(parse),
      current: is.readBy(parse),
      /** A lookup doesn't prove who decided. */
      source: is.oneOf(['response', 'lookup'] as const),
    })
    .where(({ original, current }) => isDecidedVersion(current, original.original));
export type JoinReviewHistoryEntry = Checked<typeof historyEntryOf>;

interface Owner {
  accountId: string;
  communityId: string;
}

/**
 * Ids must be distinct across both lists together. An application that is staged or finished can't
 * be staged again, and finishing has to take it out of `items`.
 */
export const journalOf = (owner: Owner & { apiUrl: string; apiOrigin: string }, parse: ReadApplication) =>
  is
    .record({
      version: is.equal(2),
      accountId: is.equal(owner.accountId),
      apiUrl: is.equal(owner.apiUrl),
      apiOrigin: is.equal(owner.apiOrigin),
      communityId: is.equal(owner.communityId),
      items: is.list(intentOf(parse)),
      history: is.list(historyEntryOf(parse)),
    })
    .where(({ items, history }) => haveDistinctIds([...items, ...history.map(({ original }) => original)]));
export type JoinReviewJournal = Checked<typeof journalOf>;

/**
 * The reason is checked for length after trimming but, unlike an intent's, may be stored with
 * spaces around it.
 */
const legacyItem = is
  .exact({ id: isUuidText, decision: joinDecision, reason: is.string, applicantNickname: isFilledText })
  .where(({ decision, reason }) => isReasonFor(decision, reason));

/** It names neither the application's time nor the server, so it can never be settled. */
export type LegacyJoinReviewItem = Checked<typeof legacyItem> & { legacy: true };

/**
 * Older records name no server, so the account and community are all that can be compared.
 */
export const legacyRecordOf = ({ accountId, communityId }: Owner) =>
  is.exact({
    version: is.equal(1),
    accountId: is.equal(accountId),
    communityId: is.equal(communityId),
    items: is.list(legacyItem).where(haveDistinctIds),
  });

/**
 * `'legacy' in review` tells the two apart, as an intent has no such field.
 */
export type UnconfirmedReview = LegacyJoinReviewItem | JoinReviewIntent;
