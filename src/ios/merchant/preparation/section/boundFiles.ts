/*
 * Describes the files that a draft refers to, and picks, checks and merges them. A file is known
 * by its uri: merging bound [a, b] with picked [b, c] gives [a, b, c], with the newer b in the
 * second place. Picked files are inspected at once, and inspectAgain repeats that from the
 * recorded members.
 */
import { areDistinct } from '../../../../core/areDistinct';
import { whilePicking } from '../../../../core/currentness/whilePicking';
import { is } from '../../../../core/shape';
import { isFilledText } from '../../../../core/text';
import { isPlainFileName } from '../../../../courses/media/courseFileRules';
import { documentPicker } from '../../../../platform/documentPicker';
import {
  inspectMerchantMaterial,
  isMaterialSize,
  type MerchantMaterialFile,
  merchantMaterialType,
} from '../../onboarding/material/inspectMerchantMaterial';

export const IMAGE_TYPES = ['image/jpeg', 'image/png', 'image/bmp'];
export const PICK_CANCELLED = '已取消选择，原材料关联保持不变。';

export const fileMembers = {
  uri: is.matching(/^file:\/\/\//),
  fileName: is.text(1, 180).where(isPlainFileName),
  mimeType: is.string,
  byteSize: is.integer(1),
};

/**
 * The size limit depends on the recorded type, so it can't be checked member by member.
 */
export const wholeFile = is
  .exact(fileMembers)
  .where(({ fileName, byteSize, mimeType }) => isFilledText(fileName) && isMaterialSize(byteSize, mimeType));

/**
 * The recorded type must also agree with the one told by the name: 证件.JPG recorded as image/png is
 * refused.
 */
export const isImage = ({ fileName, mimeType }: MerchantMaterialFile): boolean =>
  IMAGE_TYPES.includes(mimeType) && merchantMaterialType(fileName) === mimeType;

/**
 * Two files with the same name and size but different uris count as distinct.
 */
export const areDistinctFiles = (files: readonly { uri?: unknown }[]): boolean =>
  areDistinct(files.map(({ uri }) => uri));

/** Fails unless the file is still there, with the same size. */
export const inspectAgain = ({ uri, fileName, mimeType, byteSize }: MerchantMaterialFile) =>
  inspectMerchantMaterial({ uri, name: fileName, mimeType, size: byteSize });

/** Null when the owner cancels. One file that is refused fails them all. */
export async function pickMaterials(types: string[], multiple: boolean) {
  const pick = await whilePicking(() => documentPicker.pick({ types, multiple, copyToCache: true }));
  return pick.canceled ? null : Promise.all(pick.files.map(inspectMerchantMaterial));
}

/** A file that is bound already is replaced where it stands. */
export const mergedByUri = (bound: MerchantMaterialFile[], picked: MerchantMaterialFile[]) => [
  ...new Map([...bound, ...picked].map((file) => [file.uri, file])).values(),
];
