import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import type { VodUploadCredentials } from '../vodCredentials';
import type { CourseUploadOutcome, Sending, UploadRoad, UploadRun } from './createUploadRun';
import { readLessonVodUpload } from './lessonVodUpload';
import { transmit } from './transmit';
import type { CourseUploadRecord } from './uploadRecord';

/** A lesson's video. The server answers the record's key with the same upload, so a lost request is sent again. */
export function videoRoad(run: UploadRun): UploadRoad {
  const uploads = `/course-lessons/${run.slot.lessonId}/vod/uploads`;

  async function register({ key, fileName, mimeType, byteSize }: CourseUploadRecord): Promise<unknown> {
    await run.authorize();
    return run.post(uploads, { key, body: { fileName, mimeType, byteSize } });
  }

  /** The upload as the server has it now, and the record with its id. */
  async function find(known: CourseUploadRecord) {
    const reply = await (known.videoId ? run.get(`${uploads}/${known.videoId}`) : register(known));
    const upload = readLessonVodUpload(reply, known);
    return { ...upload, record: await run.write({ ...known, videoId: upload.videoId }) };
  }

  async function command(name: 'refresh' | 'sync', record: CourseUploadRecord) {
    const reply = await run.post(`${uploads}/${record.videoId}/${name}`, { key: record.key });
    return readLessonVodUpload(reply, record);
  }

  async function query(known: CourseUploadRecord): Promise<CourseUploadOutcome> {
    await run.authorize();
    const { record, status, videoId } = await find(known);
    return status === 'ready' ? run.ready(record, `vod://${videoId}`) : { stage: status, reference: null };
  }

  async function send(record: CourseUploadRecord, credentials: VodUploadCredentials, sending: Sending) {
    const lease = await run.ports.prepareVod(credentials, sending.file.mimeType);
    run.check();
    await transmit(run, record, lease, sending);
    await run.authorize();
    await command('sync', record);
    return query(record);
  }

  return {
    query,
    async start(known, sending) {
      const { record, status, credentials } = await find(known);
      if (status === 'ready') return query(record);
      if (status !== 'uploading' || !credentials) return { stage: status, reference: null };
      return send(record, credentials, sending);
    },
    async resume(known, sending) {
      await run.authorize();
      const { record, status } = await find(known);
      if (status === 'ready') return query(record);
      if (status !== 'uploading') return { stage: status, reference: null };
      const fresh = await command('refresh', record);
      if (fresh.status !== 'uploading' || !fresh.credentials) {
        throw new NonpaymentInputError('原视频已进入处理阶段，请稍后查询结果');
      }
      return send(record, fresh.credentials, sending);
    },
  };
}
