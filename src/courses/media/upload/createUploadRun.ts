import { createJournalRecord } from '../../../core/journal/journalRecord';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { scopedRequest } from '../../../core/request/scopedRequest';
import { holdsActively, requireRight } from '../../../core/session/requireRight';
import type { CourseFileInfo } from '../courseFileRules';
import type { CourseUploadPorts } from '../courseUploadPorts';
import type { AssetGrant } from './assetGrant';
import type { LessonVodUpload } from './lessonVodUpload';
import { type CourseUploadRecord, readUploadRecord } from './uploadRecord';
import type { UploadSlot } from './uploadSlot';

export interface CourseUploadOutcome {
  stage: AssetGrant['status'] | LessonVodUpload['status'];
  /** Only the stage "ready" has one. */
  reference: string | null;
}

/** A file on its way, and who wants to know how far it has come. */
export interface Sending {
  file: CourseFileInfo;
  onProgress: (percent: number) => void;
}

/** How one sort of upload goes, from the moment its record exists. */
export interface UploadRoad {
  start(record: CourseUploadRecord, sending: Sending): Promise<CourseUploadOutcome>;
  query(record: CourseUploadRecord): Promise<CourseUploadOutcome>;
  /** Without it, the file can't be sent a second time. */
  resume?(record: CourseUploadRecord, sending: Sending): Promise<CourseUploadOutcome>;
}

export type UploadRun = ReturnType<typeof createUploadRun>;

/** The server and the journal as one operation uses them: each step fails once it's cancelled or its host is gone. */
export function createUploadRun(slot: UploadSlot, ports: CourseUploadPorts, signal: AbortSignal) {
  const isCurrent = () => !signal.aborted && ports.isCurrent();
  function check(): void {
    if (!isCurrent()) throw new NonpaymentInputError('上传已中止或账号已变化，请查询原任务');
  }
  const journal = createJournalRecord({ storage: ports.store, key: slot.journalKey, check, unsaved: null });
  const send = scopedRequest({ request: ports.request, token: slot.token, check }, { retryCount: 0, signal });
  const unauthorized = refusal('未获得课程管理授权，已停止上传');

  const authorize = () => requireRight(send, slot, holdsActively('course.manage'), unauthorized);

  async function write(record: CourseUploadRecord): Promise<CourseUploadRecord> {
    await journal.write(JSON.stringify(record));
    return record;
  }

  return {
    slot,
    ports,
    signal,
    isCurrent,
    check,
    authorize,
    get: (path: string) => send(path),
    post: (path: string, { key, body }: { key?: string; body?: object } = {}) =>
      send(path, {
        method: 'POST',
        ...(key && { headers: { 'x-idempotency-key': key } }),
        ...(body && { body: JSON.stringify(body) }),
      }),
    async read(): Promise<CourseUploadRecord | null> {
      const text = await journal.read();
      return text ? readUploadRecord(JSON.parse(text), slot) : null;
    },
    write,
    remove: journal.remove,
    /** A reference is kept only for someone who may still manage the course. */
    async ready(record: CourseUploadRecord, reference: string): Promise<CourseUploadOutcome> {
      await authorize();
      await write({ ...record, reference });
      return { stage: 'ready', reference };
    },
  };
}
