import { whilePicking } from '../../core/currentness/whilePicking';
import { UserInputError } from '../../core/messages/inputErrors';
import { acceptCopy } from '../../core/pickedCopies';
import { inspectFile } from '../../core/inspectFile';
import { serverNow } from '../../core/serverClock';
import { files } from '../../platform/files';
import { imagePicker } from '../../platform/imagePicker';
import type { PickedImage } from '../../platform/ports';
import { MAX_ATTACHMENTS } from '../../social/paid/paidAttachments';
import type { InspectedFile } from '../attachments/attachmentFileRules';
import type { PublishAsset } from '../drafts/localPublishDraft';

export const isImage = ({ mimeType }: PublishAsset): boolean => mimeType.startsWith('image/');

/** The files with those of the added ones that aren't among them yet, as far as there is room. */
export const withAssets = (assets: readonly PublishAsset[], added: readonly PublishAsset[]): PublishAsset[] =>
  [...assets, ...added]
    .filter(({ uri }, index, all) => all.findIndex((other) => other.uri === uri) === index)
    .slice(0, MAX_ATTACHMENTS);

async function assetOf({ uri, fileName, mimeType, fileSize }: PickedImage): Promise<PublishAsset> {
  const { exists, isDirectory, size } = await files.info(uri);
  if (!exists || isDirectory || (fileSize !== undefined && fileSize !== size)) {
    throw new UserInputError('图片不可读取或已变化，请重新选择');
  }
  return {
    uri,
    fileName: fileName || `mobile-${serverNow()}.jpg`,
    mimeType: mimeType || 'image/jpeg',
    byteSize: size,
  };
}

/** Lets the member choose up to `room` photos. One that can't be read fails them all. */
export async function pickPostImages(room: number, isCurrent: () => boolean): Promise<PublishAsset[]> {
  const picked = await whilePicking(async () => {
    const isPermitted = await imagePicker.requestPermission();
    if (!isCurrent()) return null;
    if (!isPermitted) throw new UserInputError('需要相册权限才能选择图片');
    return imagePicker.pick({ multiple: true, limit: Math.max(1, room), quality: 0.86 });
  });
  if (!picked || !isCurrent()) return [];
  const images = picked.slice(0, room);
  const assets = Promise.all(images.map(assetOf));
  await Promise.all(images.map((image) => acceptCopy(image, () => assets)));
  return assets;
}

export async function inspectAsset(asset: PublishAsset): Promise<InspectedFile> {
  const found = await inspectFile(asset.uri);
  if (found?.byteSize !== asset.byteSize) throw new UserInputError('本机附件不可读取或已变化，请重新选择');
  return { ...asset, fingerprint: found.fingerprint };
}
