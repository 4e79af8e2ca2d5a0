import { createJournalRecord } from '../../../core/journal/journalRecord';
import { isSameJsonText, parseJsonRecord, recordOf } from '../../../core/json';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { is } from '../../../core/shape';
import { verifyCourseFile } from '../../media/courseFileRules';
import { fingerprint } from '../videoShapes';
import type { VideoBatchFile, VideoBatchRecord } from './batchRecord';
import { batchFileOf, type VideoBatchRow } from './batchSelection';

export const NO_FINGERPRINTS = '原批次缺少可核对的文件指纹，已停止上传；请保留记录并联系管理员';

/** What the files of one attempt held. It's compared as text, so the order of the fields must stay. */
export interface BatchFileIntegrityRecord {
  version: 1;
  requestKey: string;
  courseId: string;
  files: (VideoBatchFile & { fingerprint: string })[];
}

const unprovable = () => new NonpaymentInputError(NO_FINGERPRINTS);

const slotOf = (storage: TextStorage, recordKey: string, { body }: VideoBatchRecord) =>
  createJournalRecord({ storage, key: `${recordKey}.files.${body.idempotencyKey}`, unsaved: unprovable });

/** The fingerprints in the order of the record's files. */
export async function readBatchFileIntegrity(
  store: TextStorage,
  recordKey: string,
  record: VideoBatchRecord,
) {
  const { idempotencyKey, courseId, files } = record.body;
  const stored = is
    .record({
      version: is.equal(1),
      requestKey: is.equal(idempotencyKey),
      courseId: is.equal(courseId),
      files: is.list(is.readBy(recordOf), files.length, files.length),
    })
    .require(parseJsonRecord(await slotOf(store, recordKey, record).read()), unprovable);
  return stored.files.map((entry, index) => {
    const found = fingerprint.require(entry.fingerprint, unprovable);
    if (!isSameJsonText(entry, { ...files[index], fingerprint: found })) throw unprovable();
    return found;
  });
}

/** Without rows, a new attempt takes over the fingerprints of the one before. None is ever overwritten. */
export async function rememberBatchFileIntegrity(
  store: TextStorage,
  recordKey: string,
  record: VideoBatchRecord,
  rows: readonly VideoBatchRow[],
  previous?: VideoBatchRecord | null,
): Promise<void> {
  const { idempotencyKey: requestKey, courseId, files } = record.body;
  const inherited =
    rows.length === 0 && previous ? await readBatchFileIntegrity(store, recordKey, previous) : [];

  function withFingerprint(file: VideoBatchFile, index: number) {
    const row = rows[index];
    if (row) verifyCourseFile(row.file, 'video');
    const source = row ? batchFileOf(row.file, row.lessonId ?? '') : previous?.body.files[index];
    const found = row ? row.file.fingerprint : inherited[index];
    if (!found || !isSameJsonText(source, file)) throw unprovable();
    return { ...file, fingerprint: found };
  }

  const integrity: BatchFileIntegrityRecord = {
    version: 1,
    requestKey,
    courseId,
    files: files.map(withFingerprint),
  };
  if (rows.length > files.length) throw unprovable();
  const text = JSON.stringify(integrity);
  const slot = slotOf(store, recordKey, record);
  const earlier = await slot.read();
  if (earlier === null) await slot.write(text);
  else if (earlier !== text) throw unprovable();
}
