import { apiRequest } from '../../../../core/api';
import { checkedAfter } from '../../../../core/currentness/checkedAfter';
import type { RunningOperation } from '../../../../core/currentness/createOperations';
import { ensure } from '../../../../core/ensure';
import { fieldsOf } from '../../../../core/request/apiError';
import { readFailure, writeFailure } from '../../../failureSentences';
import { verifyCourseWrite } from '../../../uploads/verifyCourseWrite';
import { courseEditDraftStorage, isSaveRefusal } from '../drafts/courseEditDraftStorage';
import { assertSavedCourse } from '../model/assertSavedCourse';
import { type CourseSaveStatus, courseUpdate } from '../model/courseUpdate';
import { assertCourseVideoDurationWrite } from '../model/videoDurationGate';
import { type CourseContext, courseIn, coursePath, readCourse } from '../readCourse';
import { isMediaMissing, type WorkingCopy, workingCopyOf } from './workingCopy';

export type SaveOutcome = { saved: WorkingCopy } | { error: unknown; sent: boolean };

const CHANGED = '课程已有新修改，请重新加载后核对';

/** The sentence for a copy that can't be sent as it is. */
export function objectionTo(copy: WorkingCopy, status: CourseSaveStatus): string | null {
  try {
    assertCourseVideoDurationWrite(copy.chapters);
    courseUpdate(copy.course, copy.chapters, copy.metadata, status);
    ensure(status === 'draft' || !isMediaMissing(copy), '请先上传并处理全部媒体课件，再发布课程');
    return null;
  } catch (error) {
    return writeFailure('请检查课程内容')(error);
  }
}

/** The title and the text of the question before a save. A draft is saved unasked. */
export function questionBefore({ course }: WorkingCopy, status: CourseSaveStatus): [string, string] | null {
  if (course.status !== 'published') {
    return status === 'draft'
      ? null
      : [
          '发布课程到当前社群？',
          '确认课程资料、价格和课件完整？发布后已发布内容和价格不能直接修改。此次不发起购买或收款。',
        ];
  }
  return status === 'draft'
    ? [
        '保存新增课时草稿？',
        '仅保存未发布课时，不对学员发布；原课程、已发布内容、定价与权益保持不变。可稍后预览、上传课件并单独确认发布。',
      ]
    : [
        '发布新增课时？',
        '仅发布当前未发布课时；原课程、已发布内容、定价与权益保持不变。此次不发起购买或收款。',
      ];
}

export function failedSaveSentence(error: unknown, sent: boolean): string {
  if (!sent) return readFailure('本次未保存，请核对编辑权限和最新课程资料后再试')(error);
  if (fieldsOf(error).status === 409)
    return '课程已有新修改，你的输入仍保留；本次没有覆盖其他修改，请重新加载后核对';
  return `${writeFailure()(error)}；请先重新读取确认保存状态`;
}

/** Sends the copy at most once. Its entry on the phone goes only when the reply proves the save. */
export async function saveCourse(
  context: CourseContext,
  { base, metadata, chapters }: WorkingCopy,
  status: CourseSaveStatus,
  { signal, isCurrent }: RunningOperation,
): Promise<SaveOutcome> {
  const storage = courseEditDraftStorage(context.accountId, context.communityId, context.courseId);
  const baseVersion = base.editVersion;
  const entry = { schema: 1, baseVersion, base, metadata, chapters } as const;
  let sent = false;
  const step = checkedAfter(() => ensure(isCurrent(), '本次操作已停止，请核对原记录'));

  try {
    assertCourseVideoDurationWrite(chapters);
    // An edit of an older version can't be restored any more, and eight of them would block every save.
    const earlier = await step(storage.latest());
    if (earlier && !earlier.pending && earlier.baseVersion !== baseVersion) {
      await step(storage.discard(earlier.baseVersion));
    }
    await step(storage.save({ ...entry, pending: false, payload: null }));
    await step(verifyCourseWrite(context, signal));
    const payload = courseUpdate(base, chapters, metadata, status);
    const current = await step(readCourse(context, { signal }, CHANGED));
    ensure(current.editVersion === baseVersion, CHANGED);
    await step(storage.save({ ...entry, pending: true, payload }));
    assertCourseVideoDurationWrite(chapters);

    sent = true;
    const request = { method: 'PATCH', body: JSON.stringify(payload), signal, retryCount: 0 } as const;
    const reply = await step(apiRequest(coursePath(context.courseId), request, context.token));
    const course = courseIn(reply, context, '保存响应不匹配，请重新读取确认');
    assertSavedCourse(payload, course, base);
    await storage.confirm(baseVersion, course);
    return { saved: workingCopyOf(course) };
  } catch (error) {
    const answer = fieldsOf(error).status;
    // If this can't be written down, the entry stays pending, which is the safe side.
    if (sent && isSaveRefusal(answer)) await storage.rejected(baseVersion, answer).catch(() => {});
    return { error, sent };
  }
}
