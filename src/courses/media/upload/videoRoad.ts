import { isOneOf } from '../../../core/json';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { fieldsOf, isAnswered, isRefusal } from '../../../core/request/apiError';
import { untilNoticed } from '../untilNoticed';
import type { VodUploadCredentials } from '../vodCredentials';
import type { Sending, UploadRoad, UploadRun } from './createUploadRun';
import { readLessonVodUpload } from './lessonVodUpload';
import { transmit } from './transmit';
import type { CourseUploadRecord } from './uploadRecord';

/** The server may refuse to look for a file that hasn't arrived. */
const isRefusedLook = (failure: unknown): boolean =>
  isRefusal(failure) || isOneOf([404, 410], fieldsOf(failure).status);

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

  /** The same once the video service has been asked for what it has received: it doesn't tell by itself. */
  async function look(known: CourseUploadRecord, isNoMatter = isRefusedLook) {
    await run.authorize();
    const upload = await find(known);
    if (upload.status !== 'uploading') return upload;
    const { status } = await command('sync', upload.record).catch((failure: unknown) => {
      if (isNoMatter(failure)) return upload;
      throw failure;
    });
    return { ...upload, status };
  }

  const outcomeOf = async ({ record, status, videoId }: Awaited<ReturnType<typeof find>>) =>
    status === 'ready' ? run.ready(record, `vod://${videoId}`) : { stage: status, reference: null };

  async function send(record: CourseUploadRecord, credentials: VodUploadCredentials, sending: Sending) {
    const lease = await run.ports.prepareVod(credentials, sending.file.mimeType);
    run.check();
    await transmit(run, record, lease, sending);
    return outcomeOf(await untilNoticed(() => look(record), run.signal));
  }

  return {
    query: async (known) => outcomeOf(await look(known)),
    async start(known, sending) {
      const upload = await find(known);
      const { record, status, credentials } = upload;
      return status === 'uploading' && credentials ? send(record, credentials, sending) : outcomeOf(upload);
    },
    async resume(known, sending) {
      // A file that never arrived must be able to go, whatever the server answers. One that has isn't sent again just
      // because the question was lost.
      const upload = await look(known, isAnswered);
      if (upload.status !== 'uploading') return outcomeOf(upload);
      const fresh = await command('refresh', upload.record);
      if (fresh.status !== 'uploading' || !fresh.credentials) {
        throw new NonpaymentInputError('原视频已进入处理阶段，请稍后查询结果');
      }
      return send(upload.record, fresh.credentials, sending);
    },
  };
}
