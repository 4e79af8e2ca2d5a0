/*
 * Checks a picked document before it can serve as material: first its name and reported facts,
 * then what the file system says, then its bytes. The whole file is read only after the cheaper
 * checks have passed. The result carries the measured size, so inspecting that result again
 * compares the file with what it was the first time.
 */
import { isKeyOf, isSafeInteger } from '../../../core/json';
import { files } from '../../../platform/files';
import { isLocalUri } from '../../../platform/localUri';
import type { PickedDocument } from '../../../platform/ports';
import type { InspectedCourseFile } from '../../uploads/inspectCourseFile';

export type KycMaterialFile = InspectedCourseFile;

const jpeg = { mimeType: 'image/jpeg', signature: '\xff\xd8\xff' };
const FORMATS = {
  jpg: jpeg,
  jpeg,
  png: { mimeType: 'image/png', signature: '\x89PNG\r\n\x1a\n' },
  pdf: { mimeType: 'application/pdf', signature: '%PDF-' },
};

export const kycPickerTypes = ['image/jpeg', 'image/png', 'application/pdf'];

/** A material is never copied into the cache, so its address can be a `content:` one too. */
export async function inspectKycMaterial(file: PickedDocument): Promise<KycMaterialFile> {
  const { uri, name: fileName, mimeType: declared } = file;
  // Without a dot `lastIndexOf` gives -1, the slice starts at 0 and the whole name counts as the
  // extension.
  const extension = fileName.slice(fileName.lastIndexOf('.') + 1).toLowerCase();
  const format = isKeyOf(FORMATS, extension) ? FORMATS[extension] : null;
  const agrees = !declared || declared === 'application/octet-stream' || declared === format?.mimeType;
  if (!format || !isLocalUri(uri) || fileName.length > 180 || !agrees) {
    throw new Error('请选择本机原始JPG、PNG或PDF材料，文件类型须一致');
  }
  const { exists, isDirectory, size } = await files.info(uri);
  if (!exists || isDirectory || !isSafeInteger(size, 1, 20_971_520) || (file.size ?? size) !== size) {
    throw new Error('材料须完整可读且不超过20MiB');
  }
  const { mimeType, signature } = format;
  const bytes = await files.readBytes(uri);
  // Each byte becomes the character with the same code, so byte 255 equals `\xff` and the
  // signature can be compared as text.
  if (bytes.length !== size || String.fromCharCode(...bytes.subarray(0, signature.length)) !== signature) {
    throw new Error('材料内容与声明的类型或大小不一致，请选择原文件');
  }
  return { uri, fileName, mimeType, byteSize: size };
}

/** Fails for a file that has changed or gone since it was picked. */
export const inspectAgain = ({ uri, fileName, mimeType, byteSize }: KycMaterialFile) =>
  inspectKycMaterial({ uri, name: fileName, mimeType, size: byteSize });
