import { createFreeEntryIntentStore } from '../../../activities/registration/freeEntryIntentStore';
import { freeEntryId } from '../../../core/ids';
import { sendAnnounced } from '../../../core/journal/announce';
import { isOneOf, recordOf } from '../../../core/json';
import { FreeEntryIntentError } from '../../../core/messages/inputErrors';
import { type ClientContext, scopedRequest } from '../../../core/request/scopedRequest';
import type { TextStorage } from '../../../core/session/sessionStorage';
import {
  type CourseEntitlement,
  isHeldEntitlement,
  readCourseDiamondEntitlement,
} from '../../entitlement/courseEntitlement';
import { readOwnedCourseEntitlement } from '../../entitlement/ownedEntitlement';

export interface FreeCourseClaimOptions extends Required<ClientContext> {
  accountId: string;
  apiUrl: string;
  courseId: string;
  storage: TextStorage;
}

export interface FreeCourseClaimResult {
  /** With "owned_current" the learner has the course, and nothing says by which request. */
  state: 'owned_current' | 'granted' | 'already_owned';
  entitlement: CourseEntitlement;
  receiptConfirmed: boolean;
}

/**
 * Claims a free course. A phone asks for each course once, unless the server refuses; from then on it only looks
 * whether the learner has it.
 */
export function createFreeCourseClaim(options: FreeCourseClaimOptions) {
  const { storage } = options;
  const courseId = freeEntryId(options.courseId);
  const store = createFreeEntryIntentStore({ ...options, entityId: courseId, kind: 'course' });
  const send = scopedRequest(
    { ...options, check: store.current, failureFirst: true },
    { retryCount: 0, cache: 'no-store' },
  );
  const readOwned = async () => readOwnedCourseEntitlement(await send('/me/courses'), courseId);

  async function ownedAlready(): Promise<FreeCourseClaimResult | null> {
    const entitlement = await readOwned();
    return entitlement && { state: 'owned_current', entitlement, receiptConfirmed: false };
  }

  async function claim(): Promise<FreeCourseClaimResult> {
    if (await store.read()) {
      const settled = await ownedAlready();
      if (settled) return settled;
      throw new FreeEntryIntentError('原领取结果尚未确认，记录已保留；请稍后查询，不会再次提交');
    }
    const course = recordOf(await send(`/courses/${courseId}`));
    if (freeEntryId(course.id) !== courseId || course.priceMinor !== 0) {
      throw new FreeEntryIntentError('课程价格已变化，请刷新；不会自动创建付费订单。');
    }
    return (await ownedAlready()) ?? acquire(freeEntryId(course.communityId));
  }

  async function acquire(communityId: string): Promise<FreeCourseClaimResult> {
    const intent = store.begin(communityId);
    // Most who are refused are told to join the community first, and come back.
    const reply = await sendAnnounced({
      write: () => store.write(intent),
      send: () => send(`/courses/${courseId}/acquire`, { method: 'POST' }),
      takeBack: () => storage.remove(store.key),
      check: store.current,
    });
    const { outcome, entitlement: given } = readFreeCourseGrant(reply, courseId);
    await store.write({ ...intent, recordId: freeEntryId(given.id), phase: 'observed' });
    const entitlement = await readOwned();
    if (entitlement?.id !== given.id) {
      throw new FreeEntryIntentError('领取回执与当前权益尚未一致，请查询原结果，不要重复领取');
    }
    return { state: outcome, entitlement, receiptConfirmed: true };
  }

  return { pending: store.read, claim: () => store.exclusive(claim) };
}

export function readFreeCourseGrant(reply: unknown, courseId: string) {
  const notGranted = () => new FreeEntryIntentError('尚未取得有效课程权益，请查询原结果；不会转入付费。');
  const { outcome, entitlement: given } = recordOf(reply);
  if (!isOneOf(['granted', 'already_owned'] as const, outcome)) throw notGranted();
  const entitlement = readCourseDiamondEntitlement(given, courseId);
  if (!isHeldEntitlement(entitlement)) throw notGranted();
  return { outcome, entitlement };
}
