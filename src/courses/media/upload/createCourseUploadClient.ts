import { nativeEntityId } from '../../../core/ids';
import { exclusive } from '../../../core/journal/exclusive';
import { recordOf, recordsIn } from '../../../core/json';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { type CourseFileInfo, verifyCourseFile } from '../courseFileRules';
import type { CourseUploadPorts } from '../courseUploadPorts';
import { keyedAssetRoad, unkeyedAssetRoad } from './assetRoads';
import { createUploadRun, type Sending, type UploadRoad, type UploadRun } from './createUploadRun';
import { isRecordedFile, newUploadRecord } from './uploadRecord';
import { type CourseUploadContext, type UploadSlot, uploadSlot } from './uploadSlot';
import { videoRoad } from './videoRoad';

export type CourseUploadClient = ReturnType<typeof createCourseUploadClient>;

/**
 * Brings one file into one slot of a course and ends with a reference for the course to be saved with. Whatever
 * interrupts it, the recorded upload is the one that goes on: a second one is never begun.
 */
export function createCourseUploadClient(context: CourseUploadContext, ports: CourseUploadPorts) {
  const slot = uploadSlot(context, ports.assetRecovery);
  const roadOf = slot.kind === 'video' ? videoRoad : slot.recovery ? keyedAssetRoad : unkeyedAssetRoad;
  const busy = refusal('原上传任务仍在处理中');
  let running: AbortController | null = null;

  const operate = <T>(operation: (run: UploadRun, road: UploadRoad) => Promise<T>) =>
    exclusive({ space: 'course upload', key: slot.journalKey }, busy, async () => {
      running = new AbortController();
      const run = createUploadRun(slot, ports, running.signal);
      try {
        return await operation(run, roadOf(run));
      } finally {
        running = null;
      }
    });

  return {
    restore: () => operate((run) => run.read()),

    start: (file: CourseFileInfo, onProgress: Sending['onProgress']) =>
      operate(async (run, road) => {
        if (await run.read()) throw new NonpaymentInputError('请先查询原任务，不会创建重复上传');
        verifyCourseFile(file, slot.kind);
        await run.authorize();
        const record = await run.write(newUploadRecord(slot, ports.uuid(), file));
        return road.start(record, { file, onProgress });
      }),

    resume: (file: CourseFileInfo, onProgress: Sending['onProgress']) =>
      operate(async (run, road) => {
        const record = await run.read();
        if (!record || !road.resume)
          throw new NonpaymentInputError('此文件暂不能继续传输，请先查询原上传记录');
        verifyCourseFile(file, slot.kind);
        if (!isRecordedFile(record, file)) {
          throw new NonpaymentInputError(
            slot.kind === 'video'
              ? '请选择上次上传的同一视频，文件内容不能更换'
              : '请选择上次上传的同一文件，文件内容不能更换',
          );
        }
        return road.resume(record, { file, onProgress });
      }),

    /** Finds out how the recorded upload stands, without sending the file. */
    query: () =>
      operate(async (run, road) => {
        const record = await run.read();
        if (!record) throw new NonpaymentInputError('没有需要恢复的上传任务');
        return road.query(record);
      }),

    cancel: (): void => running?.abort(),

    /** Frees the slot if it holds this reference, with which the server is known to have created a course. */
    releaseUsed: (reference: string) =>
      operate(async (run) => {
        if ((await run.read())?.reference === reference) await run.remove();
      }),

    /** Frees the slot once the saved course holds the reference. An initial cover names the course made with it. */
    acknowledgeAssociation: (courseId = slot.courseId) =>
      operate(async (run) => {
        nativeEntityId(courseId);
        if (!slot.initialCover && courseId !== slot.courseId)
          throw new NonpaymentInputError('不能替换原课程关联');
        const reference = (await run.read())?.reference;
        if (!reference) throw new NonpaymentInputError('课件尚未确认就绪');
        await run.authorize();
        if (!holdsReference(await run.get(`/courses/${courseId}/manage`), { ...slot, courseId }, reference)) {
          throw new NonpaymentInputError('课程还未保存此课件，保留原上传记录');
        }
        await run.remove();
      }),
  };
}

function holdsReference(reply: unknown, slot: UploadSlot, reference: string): boolean {
  const { id, communityId, coverUrl, chapters } = recordOf(reply);
  if (id !== slot.courseId || communityId !== slot.communityId) return false;
  if (slot.kind === 'cover') return coverUrl === reference;
  return recordsIn(chapters)
    .flatMap(({ lessons }) => recordsIn(lessons))
    .some((lesson) => lesson.id === slot.lessonId && lesson.contentUrl === reference);
}
