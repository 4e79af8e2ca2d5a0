import { API_URL, apiRequest } from '../../../../core/api';
import { checkedAfter } from '../../../../core/currentness/checkedAfter';
import { ensure } from '../../../../core/ensure';
import { uuid } from '../../../../core/ids';
import { fieldsOf } from '../../../../core/request/apiError';
import { mainCreationFlags } from '../../../publishing/creationPolicy';
import { mainCreationResult } from '../../../publishing/quick/mainCreationReplies';
import { type CourseWriteContext, verifyCourseWrite } from '../../../uploads/verifyCourseWrite';
import { type CourseAuthorDraftRecord, courseAuthorDraftStorage } from '../drafts/courseAuthorDraftStorage';
import { courseEditBase } from '../drafts/courseEditBase';
import { assertSavedCourse } from '../model/assertSavedCourse';
import { createArticleCourse } from '../model/createArticleCourse';
import { assertCourseVideoDurationWrite } from '../model/videoDurationGate';
import { coursePath } from '../readCourse';

export const courseCreationPendingMessage = '创建结果尚未确认，原草稿已保留；请查询原创建记录，不要重复创建';
export const CREATION_SHUT = '课程创建暂未开放，可保留本机草稿和预览';
const RECOVERY_SHUT = '原课程查询暂未开放，草稿已保留';

export interface CreatedCourse {
  id: string;
  status: string;
}

/** A journal in conflict can't be asked about. Without a journal, the course's id will do. */
export const canBeQueried = ({ creation, receiptId }: CourseAuthorDraftRecord): boolean =>
  creation ? !creation.conflict : receiptId !== null;

function begin(context: CourseWriteContext, signal: AbortSignal, isCurrent: () => boolean) {
  const { token, accountId, communityId } = context;
  const storage = courseAuthorDraftStorage(accountId, communityId);
  const active = () => ensure(!signal.aborted && isCurrent(), '课程操作已停止，原草稿已保留');
  const step = checkedAfter(active);
  active();
  return {
    storage,
    step,
    courses: `/communities/${encodeURIComponent(communityId)}/courses`,
    verify: () => step(verifyCourseWrite(context, signal)),
    send: (path: string, options?: { method?: 'POST'; body?: string; idempotencyKey: string }) =>
      step(apiRequest(path, { ...options, signal, retryCount: 0 }, token)),
    resultOf: (reply: unknown, expectedId?: string): CreatedCourse =>
      mainCreationResult(reply, { kind: 'course', communityId, accountId }, expectedId),
    async settle(record: CourseAuthorDraftRecord, created: CreatedCourse): Promise<CreatedCourse> {
      const receipted = await step(storage.write({ ...record, receiptId: created.id }));
      await step(storage.write({ ...receipted, pending: false, confirmedStatus: created.status }));
      return created;
    },
  };
}

/** Sends the one request that creates the course. After its journal is stored, only a query can settle it. */
export async function createFullCourse(
  context: CourseWriteContext,
  record: CourseAuthorDraftRecord,
  signal: AbortSignal,
  isCurrent: () => boolean,
): Promise<CreatedCourse> {
  const { storage, step, courses, verify, send, resultOf, settle } = begin(context, signal, isCurrent);
  assertCourseVideoDurationWrite(record.chapters);
  ensure(mainCreationFlags().publish, CREATION_SHUT);
  ensure(
    record.accountId === context.accountId && record.communityId === context.communityId,
    '课程草稿与当前账号或社群不匹配',
  );
  const payload = createArticleCourse(record.metadata, record.chapters);
  await verify();
  ensure(mainCreationFlags().publish, CREATION_SHUT);
  const stored = await step(storage.read());
  ensure(!stored?.pending && !stored?.receiptId, courseCreationPendingMessage);

  const creation = { api: API_URL, key: uuid(), payload, conflict: false };
  const journal = await step(
    storage.write({ ...record, pending: true, receiptId: null, creation }, undefined, true),
  );
  ensure(mainCreationFlags().publish, courseCreationPendingMessage);
  assertCourseVideoDurationWrite(journal.chapters);
  const body = JSON.stringify({ ...payload, creationRequestKey: creation.key });
  const reply = await send(courses, { method: 'POST', body, idempotencyKey: creation.key }).catch(
    async (error) => {
      if (fieldsOf(error).status === 409)
        await storage.write({ ...journal, creation: { ...creation, conflict: true } });
      throw error;
    },
  );
  const created = resultOf(reply);
  ensure(created.status === 'draft', courseCreationPendingMessage);
  return settle(journal, created);
}

/** Asks for the course that the pending creation made; null when the server knows of none. */
export async function recoverFullCourse(
  context: CourseWriteContext,
  signal: AbortSignal,
  isCurrent: () => boolean,
): Promise<CreatedCourse | null> {
  const { storage, step, courses, verify, send, resultOf, settle } = begin(context, signal, isCurrent);
  ensure(mainCreationFlags().recovery, RECOVERY_SHUT);
  const record = await step(storage.read());
  ensure(record?.pending && canBeQueried(record), '原课程创建记录暂无法查询，请保留草稿联系支持核对');
  await verify();
  ensure(mainCreationFlags().recovery, RECOVERY_SHUT);

  const { creation, receiptId } = record;
  const reply = await (creation
    ? send(`${courses}/creation`, { idempotencyKey: creation.key })
    : send(`${coursePath(receiptId ?? '')}/manage`));
  if (reply === null) return null;
  const created = resultOf(reply, receiptId ?? undefined);
  if (!creation) {
    // Without a key, only its content proves that the course is this draft's.
    const course = courseEditBase(reply);
    const payload = createArticleCourse(record.metadata, record.chapters);
    const before = { ...course, status: payload.status, chapters: [] };
    assertSavedCourse({ ...payload, expectedEditVersion: course.editVersion }, course, before);
  }
  return settle(record, created);
}
