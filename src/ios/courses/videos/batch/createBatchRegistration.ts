import type { RunningOperation } from '../../../../core/currentness/createOperations';
import { ensure } from '../../../../core/ensure';
import { isSameJsonText } from '../../../../core/json';
import { fieldsOf } from '../../../../core/request/apiError';
import { deviceCrypto } from '../../../../platform/deviceCrypto';
import { isUnchanged, type PreparedVideoFile } from '../../media/preparedVideoFiles';
import type { BatchTargets, CourseOutline } from '../targetLessons';
import { type VideoContext, videoRequests } from '../videoRequests';
import { readVideoBatch } from './readVideoBatch';
import {
  type BatchTargetGuard,
  courseVideoBatchCasEnabled,
  planAgain,
  readBatchTargetGuards,
  type VideoBatchPlan,
  videoBatchPlan,
} from './videoBatchPlan';
import {
  batchRejection,
  TARGET_CHANGED,
  videoBatchBody,
  videoBatchCompleted,
  type VideoBatchRequest,
} from './videoBatchRequest';
import { type BatchSaveMode, type StoredVideoBatch, videoBatchStorage } from './videoBatchStorage';

/** What the section holds when the member asks for a batch. */
export interface BatchSelection {
  course: CourseOutline;
  files: readonly PreparedVideoFile[];
  targets: BatchTargets;
  stored: StoredVideoBatch | null;
}

/** A batch that waits for the member's yes. */
export interface BatchConfirmation {
  plan: VideoBatchPlan;
  expectedBindings: BatchTargetGuard[];
  /** "update" is a course's first batch. */
  mode: BatchSaveMode;
  /** That of the record which it's to replace. */
  revision: number | null;
}

const planOf = (course: CourseOutline, { files, targets }: BatchSelection) =>
  videoBatchPlan(
    course,
    files,
    files.map(({ fingerprint }) => targets[fingerprint]),
  );

/** The steps of registering a batch, for one operation. An unclear registration is only ever sent again unchanged. */
export function createBatchRegistration(
  context: VideoContext,
  { signal, isCurrent }: RunningOperation,
  onSaved: (record: StoredVideoBatch) => void,
) {
  const storage = videoBatchStorage(context);
  const api = videoRequests(context, signal, isCurrent, '批次目标核对已停止');

  async function remember(value: VideoBatchRequest, base: StoredVideoBatch | null, mode?: BatchSaveMode) {
    const saved = await storage.save(value, base?.revision ?? null, isCurrent, mode);
    onSaved(saved);
    return saved;
  }

  async function fetchBatch(request: VideoBatchRequest, withoutReceipt: string) {
    ensure(request.receipt, withoutReceipt);
    return readVideoBatch(await api.get('video-batches', request.receipt.id), context.courseId, request);
  }

  async function query(record: StoredVideoBatch) {
    const receipt = await fetchBatch(record.value, '原创建回执未返回');
    return remember({ ...record.value, receipt, confirmed: true }, record);
  }

  async function queryCompleted(record: StoredVideoBatch) {
    const fresh = await query(record);
    ensure(videoBatchCompleted(fresh.value), '原批次尚未全部就绪，不能创建下一批');
    return fresh;
  }

  /** Answers the record with its confirmed receipt, or with the server's rejection. */
  async function submit(record: StoredVideoBatch): Promise<StoredVideoBatch> {
    const { value } = record;
    if (value.receipt) return query(record);
    ensure(
      courseVideoBatchCasEnabled() && !value.rejection && value.expectedBindings,
      '原批次不可直接重发，请先核对原请求',
    );
    await api.verify();
    let reply: unknown;
    try {
      reply = await api.post(['video-batches'], videoBatchBody(context.courseId, value));
    } catch (error) {
      const { status, code } = fieldsOf(error);
      const rejection = status === 409 && batchRejection.read(code);
      if (!rejection) throw error;
      return remember({ ...value, rejection }, record);
    }
    const receipt = readVideoBatch(reply, context.courseId, value);
    return query(await remember({ ...value, receipt, confirmed: false }, record));
  }

  async function serverCourse(sentence: string) {
    await api.verify();
    return api.course(sentence);
  }

  async function prepareConfirmation(selection: BatchSelection, isNext: boolean): Promise<BatchConfirmation> {
    let { stored } = selection;
    ensure(!stored || isNext || stored.value.expectedBindings, '旧版原批次尚未核对，不能新建或重发请求');
    let mode: BatchSaveMode = 'update';
    let plan: VideoBatchPlan;
    if (stored && isNext) {
      mode = 'next-completed';
      await api.verify();
      stored = await queryCompleted(stored);
      plan = planOf(await serverCourse('原课程归属已变化'), selection);
    } else if (stored?.value.rejection === TARGET_CHANGED) {
      mode = 'retry-rejected';
      plan = planAgain(await serverCourse('原课程归属已变化'), stored.value.plan);
    } else {
      plan = planOf(selection.course, selection);
    }
    const expectedBindings = await readBatchTargetGuards(context, plan, signal, isCurrent);
    return { plan, expectedBindings, mode, revision: stored?.revision ?? null };
  }

  /** Checks everything once more and writes the request down under a new key. Nothing is sent yet. */
  async function create(
    { plan, expectedBindings, mode, revision }: BatchConfirmation,
    selection: BatchSelection,
  ) {
    const { course, stored } = selection;
    if (mode !== 'retry-rejected') {
      // The videos of the batch before have changed the course, which the editor may not have read since.
      const editVersion = mode === 'next-completed' ? plan.courseVersion : course.editVersion;
      ensure(isSameJsonText(planOf({ ...course, editVersion }, selection), plan), '确认内容已变化');
    }
    ensure((stored?.revision ?? null) === revision, '原拒绝记录已变化，请重新核对');
    const now = await serverCourse('课程版本已变化');
    ensure(now.editVersion === plan.courseVersion, '课程版本已变化');
    for (const file of planAgain(now, plan).files) ensure(await isUnchanged(file, isCurrent), '文件已变化');
    ensure(courseVideoBatchCasEnabled(), '批次登记暂未开放，原准备记录仍保留');
    const base = stored && mode === 'next-completed' ? await queryCompleted(stored) : stored;
    const key = deviceCrypto.randomUuid();
    return remember({ key, plan, expectedBindings, receipt: null, confirmed: false }, base, mode);
  }

  const queryHistory = (request: VideoBatchRequest) => fetchBatch(request, '历史批次没有可查询的回执');

  return { verify: api.verify, query, queryCompleted, queryHistory, submit, prepareConfirmation, create };
}
