/*
 * Decides whether a server reply proves what the quick form asked for. Replies are checked first
 * for their id and community, then for owner and status, or field by field against a payload
 * rebuilt from the typed input. A mismatch throws a sentence that asks to keep the draft, so a
 * doubtful reply never counts as success.
 */
import { ensure } from '../../../core/ensure';
import { isUuidText } from '../../../core/ids';
import { recordOf } from '../../../core/json';
import { is } from '../../../core/shape';
import { isStatusOf } from './mainCreationStatus';
import type { MainPublishFields, MainPublishKind } from './mainPublishFields';
import { quickActivityPayload, quickCoursePayload } from './mainPublishPayload';

export const UNCONFIRMED_PUBLICATION = '发布记录暂时无法确认，请保留原草稿';

export interface MainCreationScope {
  kind: MainPublishKind;
  communityId: string;
  accountId: string;
}

export function mainPublicationId(reply: unknown, communityId: string): string {
  const subject = recordOf(reply);
  ensure(isUuidText(subject.id) && subject.communityId === communityId, UNCONFIRMED_PUBLICATION);
  return subject.id;
}

/** Reads the reply to a creation or to its lookup, or a managed record: it must be this member's own. */
export function mainCreationResult(reply: unknown, scope: MainCreationScope, expectedId?: string | null) {
  // Throws before the owner is looked at if the id isn't a UUID or the community differs.
  const id = mainPublicationId(reply, scope.communityId);
  const { status, organizerUserId, ownerUserId } = recordOf(reply);
  const owner = scope.kind === 'activity' ? organizerUserId : ownerUserId;
  // Without an `expectedId` the id is compared with itself, which leaves owner and status to
  // decide.
  ensure(
    (expectedId ?? id) === id && owner === scope.accountId && isStatusOf(scope.kind, status),
    '原创建记录与当前账号不匹配，请保留草稿继续核对',
  );
  return { id, status };
}

/** A record with these values under these names. */
const holding = <Sent>(sent: Sent, ...names: (keyof Sent)[]) =>
  is.record(Object.fromEntries(names.map((name) => [name, is.equal(sent[name])])));

/** Proves that a managed record is published, and is what these fields were to create. */
export function verifyMainPublication(
  reply: unknown,
  communityId: string,
  id: string,
  kind: MainPublishKind,
  fields: MainPublishFields,
): void {
  ensure(mainPublicationId(reply, communityId) === id, '发布记录与这次提交不一致');
  // Comparing with the payload, not the raw input, lets its clean-up count: a title typed as ' 夜读会
  // ' must come back as '夜读会'.
  const sent = kind === 'course' ? quickCoursePayload(fields) : quickActivityPayload(fields, false);
  ensure(holding(sent, 'title', 'description', 'status').read(reply), '发布内容尚未确认，请保留草稿继续核对');

  // Only a course payload has `chapters`, so this also tells the type checker which of the two it
  // is.
  if ('chapters' in sent) {
    // The bounds 1 and 1 demand exactly one lesson in exactly one chapter; an extra one is refused
    // even if the first matches.
    const lessons = is.list(holding(sent.chapters[0].lessons[0], 'title', 'articleBody'), 1, 1);
    const chapters = is.list(is.record({ lessons }), 1, 1);
    const course = is.record({ priceMinor: is.equal(sent.priceMinor), chapters });
    ensure(course.read(reply), '课程内容尚未确认，请保留草稿继续核对');
  } else {
    const tickets = is.list(holding(sent.tickets[0], 'priceMinor', 'capacity'), 1, 1);
    const schedule = holding(sent, 'mode', 'location', 'startsAt', 'endsAt', 'registrationEndsAt');
    ensure(
      schedule.read(reply) && is.record({ tickets }).read(reply),
      '活动内容尚未确认，请保留草稿继续核对',
    );
  }
}

export function assertPlazaSubmission(reply: unknown, scope: MainCreationScope, id: string): void {
  // The submission must name this subject, community and member, and still await moderation;
  // another status confirms nothing here.
  const submission = is.record({
    submissionId: is.text(1, Infinity),
    subjectId: is.equal(id),
    subjectType: is.equal(scope.kind),
    community: is.record({ id: is.equal(scope.communityId) }),
    submittedByUserId: is.equal(scope.accountId),
    status: is.equal('pending_review'),
  });
  ensure(submission.read(reply), '广场投稿结果尚未确认');
}
