import { ensure } from '../../../../core/ensure';
import { pickCourseFiles } from '../../../uploads/inspectCourseFile';
import { type PreparedVideoFile, prepareVideoFiles } from '../../media/preparedVideoFiles';

const TRAITS = ['fileName', 'mimeType', 'byteSize', 'fingerprint'] as const;

/** Lets the member pick a planned file again, and answers its new address; null when nothing was picked. */
export async function pickSameVideo(
  planned: PreparedVideoFile,
  isCurrent: () => boolean,
): Promise<string | null> {
  const pick = await pickCourseFiles('video');
  if (pick.canceled || !isCurrent()) return null;
  ensure(pick.files.length === 1, '请选择唯一的原视频文件');
  const [file] = await prepareVideoFiles(pick.files, [], isCurrent);
  ensure(
    file && TRAITS.every((trait) => file[trait] === planned[trait]),
    '所选文件与原视频不一致，原任务保留',
  );
  return file.uri;
}
