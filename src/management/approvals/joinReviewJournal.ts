/*
 * Keeps a stored note of the review a manager has begun, so that an interrupted one can be checked
 * instead of sent again. `begin` writes the note and must come before the request, which the
 * caller sends. Afterwards `findOriginalJoinApplication` looks the application up and `observe`
 * records the status it shows. Reads and writes of one note take turns in a queue, and a note that
 * doesn't fit its shape is treated as damaged.
 */
import { API_URL } from '../../core/api';
import { isDateTime } from '../../core/dateTime';
import { record } from '../../core/finance/financialValues';
import { uuid } from '../../core/ids';
import { queued } from '../../core/journal/exclusive';
import { isSameJson } from '../../core/journal/fingerprints';
import { createTypedRecord } from '../../core/journal/journalRecord';
import { dottedCodePoints } from '../../core/journal/keySpellings';
import { isRecord } from '../../core/json';
import { withPageParams } from '../../core/paging/pages';
import { shutFlag } from '../../core/release/shutFlag';
import { securePostDraftStorage as storage } from '../../core/session/sessionStorage';
import { type Checked, is } from '../../core/shape';
import {
  applicantNumber,
  applicationId,
  hasEnoughReason,
  type JoinApplication,
  joinApplicationsPath,
  type JoinDecision,
  joinDecision,
  verifyJoinApplication,
} from './joinApplication';

// No screen keeps this journal yet, and nothing asks its flags.
export const joinApplicationReadEnabled = shutFlag('joinApplicationReadEnabled');
export const joinReviewSubmitEnabled = shutFlag('joinReviewSubmitEnabled');

/**
 * `observedStatus` is null until an outcome was seen. The reason must arrive trimmed: " 不合适 "
 * doesn't fit the shape, which makes `begin` stop. A rejection needs two characters here too.
 */
const reviewOriginal = is
  .record({
    operationId: is.text(1, Infinity),
    applicationId,
    createdAt: isDateTime,
    applicantNumericId: applicantNumber,
    decision: joinDecision,
    reason: is.text(0, 500).where((reason) => reason === reason.trim()),
    observedStatus: is.nullable(joinDecision),
  })
  .where(({ decision, reason }) => hasEnoughReason(decision, reason));

export type JoinReviewOriginal = Checked<typeof reviewOriginal>;

/**
 * Id and creation time must both match. The applicant's number is compared if the note has one: a
 * noted 7 demands 7, while a noted null accepts any number.
 */
export function assertJoinTarget(
  application: JoinApplication,
  original: JoinReviewOriginal,
): JoinApplication {
  const isSame =
    application.id === original.applicationId &&
    application.createdAt === original.createdAt &&
    (original.applicantNumericId === null || application.applicantNumericId === original.applicantNumericId);
  if (!isSame) throw new Error('返回的入群申请与原目标不一致，请保留记录核对');
  return application;
}

const SEARCHED_PAGES = 10;
const SEARCH_PAGE_SIZE = 100;

/** The server has no way to ask for one application, so the newest thousand are searched. */
export async function findOriginalJoinApplication(
  communityId: string,
  original: JoinReviewOriginal,
  request: (path: string) => Promise<unknown>,
): Promise<JoinApplication | null> {
  const path = `${joinApplicationsPath(communityId)}/page?status=all`;
  // A total of 250 ends the search after page 3, as 3 × 100 covers it. Each reply must echo its
  // page and page size, otherwise the search throws rather than trust the count. A null result
  // means the application wasn't on the pages searched, which doesn't prove that it's gone.
  for (let page = 1; page <= SEARCHED_PAGES; page++) {
    const reply = record(await request(withPageParams(path, page, SEARCH_PAGE_SIZE)));
    const listed = is
      .record({
        items: is.list(is.unknown, 0, SEARCH_PAGE_SIZE),
        total: is.integer(0),
        page: is.equal(page),
        pageSize: is.equal(SEARCH_PAGE_SIZE),
      })
      .where(({ items, total }) => total >= items.length)
      .require(reply, () => new Error('原申请查询结果暂时无法核对，请保留原记录'));
    // The whole page is verified before the search in it, so a malformed neighbour stops the
    // lookup even if the wanted application is present.
    const found = listed.items
      .map((item) => verifyJoinApplication(item, communityId))
      .find(({ id }) => id === original.applicationId);
    if (found) return assertJoinTarget(found, original);
    if (page * SEARCH_PAGE_SIZE >= listed.total) break;
  }
  return null;
}
export { findOriginalJoinApplication as readOriginalJoinApplication };

const unreadable = (cause?: unknown) =>
  cause instanceof SyntaxError ? cause : new Error('原审批记录无法读取，请保留记录，不要重复审批');

/** The latest review of one manager in one community. It's never removed, only replaced once its outcome was seen. */
export function joinReviewJournal(accountId: string, communityId: string) {
  const scope = { accountId, api: API_URL, origin: new URL(API_URL).origin, communityId };
  // The same text forms the storage key and is compared with the stored scope. The order of the
  // fields in `scope` therefore matters: reordering them changes the key and makes existing notes
  // unreachable.
  const scopeText = JSON.stringify(scope);
  const key = `ztv_join_review_v1_${dottedCodePoints(scopeText)}`;
  const shape = is.record({
    version: is.equal(1),
    scope: is.either(isRecord).where((kept) => JSON.stringify(kept) === scopeText),
    original: reviewOriginal,
  });
  const stored = createTypedRecord({ storage, key, shape, damaged: unreadable, unsaved: null });
  const inTurn = <T>(operation: () => Promise<T>) =>
    queued({ storage, space: 'join review', key }, operation);
  // The plain `read` and `write` don't queue. `begin` and `observe` use them because they already
  // hold a turn, which keeps their check and their write together.
  const read = async () => (await stored.read())?.original ?? null;
  const write = async (original: JoinReviewOriginal) =>
    (await stored.write({ version: 1, scope, original })).original;

  return {
    read: () => inTurn(read),

    begin: (application: JoinApplication, decision: JoinDecision, reason: string, isCurrent: () => boolean) =>
      inTurn(async () => {
        const earlier = await read();
        // A new review is refused while the earlier outcome is unknown, and for the same
        // application even once it's known. An earlier approval of `first` thus lets `second`
        // begin, but not `first` again.
        if (earlier && (earlier.observedStatus === null || earlier.applicationId === application.id)) {
          throw new Error('原申请结果仍需核对，不会重复审批');
        }
        const { id, createdAt, applicantNumericId, status } = verifyJoinApplication(application, communityId);
        const original = reviewOriginal.read({
          operationId: uuid(),
          applicationId: id,
          createdAt,
          applicantNumericId,
          decision,
          reason,
          observedStatus: null,
        });
        // `isCurrent` is asked after the wait for the queue and the stored note, so a caller that
        // has moved on in the meantime writes nothing.
        if (!original || status !== 'pending' || !isCurrent())
          throw new Error('本次审批已停止，请重新核对原申请');
        return write(original);
      }),

    observe: (original: JoinReviewOriginal, application: JoinApplication, isCurrent: () => boolean) =>
      inTurn(async () => {
        const kept = await read();
        const { status } = assertJoinTarget(verifyJoinApplication(application, communityId), original);
        // The caller's copy may predate an observation, so `observedStatus` is left out of the
        // comparison. The other fields must be equal, and a status once observed can't change:
        // approved again passes, pending or rejected doesn't.
        const isIntact =
          kept !== null &&
          isSameJson(kept, { ...original, observedStatus: kept.observedStatus }) &&
          (kept.observedStatus ?? status) === status;
        if (!isIntact || !isCurrent()) throw new Error('原审批记录已变化，请先核对原申请');
        // A pending application settles nothing, so the note is returned as it was, without a
        // write.
        return status === 'pending' ? kept : write({ ...kept, observedStatus: status });
      }),
  };
}
