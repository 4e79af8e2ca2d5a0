/*
 * Lets the author pick exactly one image, inspects it and returns it as a checked cover record.
 * `isCurrent` is asked after each wait, so a late result is dropped.
 */
import { ensure } from '../../../../core/ensure';
import { files } from '../../../../platform/files';
import { inspectCourseFile, pickCourseFiles } from '../../../uploads/inspectCourseFile';
import { courseCoverDraft, type CourseCoverFile } from '../drafts/courseCoverDraft';

/** Null when the author picks none, or is gone meanwhile. */
export async function pickCourseCover(isCurrent: () => boolean): Promise<CourseCoverFile | null> {
  const picked = await pickCourseFiles('cover');
  if (picked.canceled || !isCurrent()) return null;
  const [only, other] = picked.files;
  ensure(only && !other, '请选择一张课程封面');
  const file = await inspectCourseFile(only, 'cover');
  if (!isCurrent()) return null;
  const { exists, isDirectory, md5 } = await files.info(file.uri, { md5: true });
  // A missing file, a directory or an absent MD5 leaves no valid fingerprint, and
  // `courseCoverDraft` then throws.
  return isCurrent() ? courseCoverDraft({ ...file, fingerprint: exists && !isDirectory && md5 }) : null;
}
