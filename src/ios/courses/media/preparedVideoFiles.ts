import { areDistinct } from '../../../core/areDistinct';
import { ensure } from '../../../core/ensure';
import { type Checked, is } from '../../../core/shape';
import {
  COURSE_FILE_MAX_BYTES,
  courseFileMimeType,
  courseFileMimeTypes,
  isPlainFileName,
} from '../../../courses/media/courseFileRules';
import { files } from '../../../platform/files';
import type { PickedDocument } from '../../../platform/ports';
import { inspectCourseFile } from '../../uploads/inspectCourseFile';

export const MAX_PREPARED_FILES = 200;
export const MAX_TITLE_LENGTH = 120;

const md5 = is.matching(/^[\da-f]{32}$/);

export const preparedVideoFields = {
  uri: is.matching(/^file:\/\/\/[!-\uffff]*$/).where((uri) => !/\s/.test(uri)),
  fileName: is.string.where(
    (name) => isPlainFileName(name) && name.includes('.') && courseFileMimeType('video', name) !== undefined,
  ),
  mimeType: is.string.where((type) => courseFileMimeTypes('video').includes(type)),
  byteSize: is.integer(1, COURSE_FILE_MAX_BYTES.video),
  fingerprint: md5,
  title: is.filled(MAX_TITLE_LENGTH),
};
const preparedVideoFile = is.record(preparedVideoFields);

/** A video on the phone that is ready for a batch. Its fingerprint is its MD5, and tells it from the others. */
export type PreparedVideoFile = Checked<typeof preparedVideoFile>;

export const isPreparedCount = (list: unknown): list is unknown[] =>
  Array.isArray(list) && list.length <= MAX_PREPARED_FILES;

export function validatePreparedVideoFiles(list: unknown): PreparedVideoFile[] {
  ensure(isPreparedCount(list), '本机视频草稿数量无法确认');
  return is
    .list(preparedVideoFile)
    .where((entries) => areDistinct(entries.map(({ fingerprint }) => fingerprint)))
    .require(list, () => new Error('本机视频草稿无法确认，原记录仍保留'));
}

/** A file's MD5 in lower case; null for a missing file or a directory. */
export async function fingerprintOf(uri: string): Promise<string | null> {
  const info = await files.info(uri, { md5: true });
  return info.exists && !info.isDirectory ? md5.read(info.md5?.toLowerCase()) : null;
}

/** Numbers are padded to one width, so that their order doesn't depend on what the engine's `Intl` can do. */
const sortKey = ({ name }: PickedDocument) =>
  name.normalize('NFKC').replace(/\d+/g, (digits) => digits.padStart(32, '0'));
const byName = (a: PickedDocument, b: PickedDocument) => sortKey(a).localeCompare(sortKey(b), 'zh-CN');

/** The existing entries, followed by the picked ones in natural name order. One bad file refuses the whole pick. */
export async function prepareVideoFiles(
  picked: readonly PickedDocument[],
  existing: readonly PreparedVideoFile[],
  isCurrent: () => boolean,
): Promise<PreparedVideoFile[]> {
  ensure(
    picked.length !== 0 && picked.length + existing.length <= MAX_PREPARED_FILES,
    '每批最多选择200个视频，请分批整理',
  );
  function check() {
    ensure(isCurrent(), '页面或账号已变化，原选择仍保留');
  }
  const prepared = [...existing];
  for (const entry of [...picked].sort(byName)) {
    check();
    const file = await inspectCourseFile(entry, 'video');
    const fingerprint = await fingerprintOf(file.uri);
    check();
    ensure(fingerprint, '无法核对原视频文件，请重新选择');
    ensure(!prepared.some((known) => known.fingerprint === fingerprint), '选择中包含重复视频，原选择仍保留');
    prepared.push({
      ...file,
      fingerprint,
      title: file.fileName.replace(/\.[^.]+$/, '').slice(0, MAX_TITLE_LENGTH),
    });
  }
  return prepared;
}

/** Whether the file at the address is still the one that was prepared. */
export async function isUnchanged(file: PreparedVideoFile, isCurrent: () => boolean): Promise<boolean> {
  const { uri, fileName: name, mimeType, byteSize: size } = file;
  const [found] = await prepareVideoFiles([{ uri, name, mimeType, size }], [], isCurrent);
  return found?.fingerprint === file.fingerprint;
}
