import { whilePicking } from '../../../../core/currentness/whilePicking';
import { ensure } from '../../../../core/ensure';
import { documentPicker } from '../../../../platform/documentPicker';
import { files } from '../../../../platform/files';
import { coursePickerTypes, inspectCourseFile } from '../../../uploads/inspectCourseFile';
import { courseCoverDraft, type CourseCoverFile } from '../drafts/courseCoverDraft';

/** Null when the author picks none, or is gone meanwhile. */
export async function pickCourseCover(isCurrent: () => boolean): Promise<CourseCoverFile | null> {
  const picked = await whilePicking(() =>
    documentPicker.pick({ types: coursePickerTypes('cover'), multiple: false, copyToCache: true }),
  );
  if (picked.canceled || !isCurrent()) return null;
  const [only, other] = picked.files;
  ensure(only && !other, '请选择一张课程封面');
  const file = await inspectCourseFile(only, 'cover');
  if (!isCurrent()) return null;
  const { exists, isDirectory, md5 } = await files.info(file.uri, { md5: true });
  return isCurrent() ? courseCoverDraft({ ...file, fingerprint: exists && !isDirectory && md5 }) : null;
}
