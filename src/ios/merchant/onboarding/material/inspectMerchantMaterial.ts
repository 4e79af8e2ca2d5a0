/*
 * Decides which files may serve as merchant material and describes those that pass. The type comes
 * from the file name's extension, and the size limit follows from the type. The draft and the
 * on-screen record apply the same rules, so a change here also affects whether stored materials
 * can still be read.
 */
import { ensure } from '../../../../core/ensure';
import { isKeyOf, isSafeInteger } from '../../../../core/json';
import { isPlainFileName } from '../../../../courses/media/courseFileRules';
import { agreesWith } from '../../../../courses/media/pickCourseFile';
import { files } from '../../../../platform/files';
import type { PickedDocument } from '../../../../platform/ports';
import type { InspectedCourseFile } from '../../../uploads/inspectCourseFile';

export type MerchantMaterialFile = InspectedCourseFile;

const TYPE_BY_EXTENSION = {
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  bmp: 'image/bmp',
  pdf: 'application/pdf',
};

export const merchantMaterialTypes = ['image/jpeg', 'image/png', 'image/bmp', 'application/pdf'];

/** The type that goes with the name's extension. A name without a dot is its own extension. */
export function merchantMaterialType(fileName: string): string | undefined {
  const extension = fileName.slice(fileName.lastIndexOf('.') + 1).toLowerCase();
  return isKeyOf(TYPE_BY_EXTENSION, extension) ? TYPE_BY_EXTENSION[extension] : undefined;
}

/**
 * An empty file fails the lower bound. The upper bounds are 7.5 × 1,048,576 = 7,864,320 bytes for
 * a PDF and 5 × 1,048,576 = 5,242,880 for an image.
 */
export const isMaterialSize = (byteSize: unknown, mimeType: string): boolean =>
  isSafeInteger(byteSize, 1, mimeType === 'application/pdf' ? 7_864_320 : 5_242_880);

export async function inspectMerchantMaterial(picked: PickedDocument): Promise<MerchantMaterialFile> {
  const { uri, name: fileName } = picked;
  const mimeType = merchantMaterialType(fileName);
  ensure(
    mimeType &&
      uri.startsWith('file:///') &&
      isPlainFileName(fileName) &&
      agreesWith(mimeType, picked.mimeType),
    '请选择原始 JPG、PNG、BMP 或 PDF 材料',
  );
  const { exists, isDirectory, size } = await files.info(uri);
  // A picker that reports no size is accepted, but a reported size must equal the one on disc.
  ensure(
    exists && !isDirectory && isMaterialSize(size, mimeType) && (picked.size ?? size) === size,
    '图片不能超过5MB，补充PDF不能超过7.5MB，文件需完整可读',
  );
  return { uri, fileName, mimeType, byteSize: size };
}
