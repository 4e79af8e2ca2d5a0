/*
 * Reads what the server knows about a batch: a page of the community's video library, or the
 * course that a stored preparation belongs to. Both requests go through `readAsManager`.
 * `verifyPreparation` checks the course first and the files on the phone last, and answers
 * nothing: it either passes or throws.
 */
import type { RunningOperation } from '../../../core/currentness/createOperations';
import { ensure } from '../../../core/ensure';
import { recordOf } from '../../../core/json';
import { is } from '../../../core/shape';
import { operationRequests } from '../../operationRequests';
import { type CourseWriteContext, verifyCourseWrite } from '../../uploads/verifyCourseWrite';
import { coursePath } from '../editor/readCourse';
import { LIBRARY_PAGE_SIZE, readLibraryPage, type VideoLibraryPage } from './libraryAsset';
import { type MediaPreparation, validateMediaPreparation } from './mediaPreparationStorage';
import { isUnchanged } from './preparedVideoFiles';

type Context = Required<CourseWriteContext>;

/**
 * `verifyCourseWrite` is awaited first, so the path isn't requested when it rejects.
 */
async function readAsManager(context: Context, path: string, { signal, isCurrent }: RunningOperation) {
  await verifyCourseWrite(context, signal, isCurrent);
  return operationRequests(context, signal, isCurrent)(path);
}

export async function loadLibrary(
  context: Context,
  page: number,
  running: RunningOperation,
): Promise<VideoLibraryPage> {
  const library = `/communities/${encodeURIComponent(context.communityId)}/video-assets`;
  const reply = await readAsManager(
    context,
    `${library}?page=${page}&pageSize=${LIBRARY_PAGE_SIZE}`,
    running,
  );
  // The requested number goes along because a reply that names another page is refused.
  return readLibraryPage(reply, page);
}

/** Proves that the course on the server and the files on the phone are still those of a stored preparation. */
export async function verifyPreparation(
  context: Context,
  value: MediaPreparation,
  running: RunningOperation,
) {
  const { courseId, communityId } = context;
  const reply = recordOf(await readAsManager(context, `${coursePath(courseId)}/manage`, running));
  // The ids are compared before the shape, so a reply for another course gets its own message and
  // not the one about a changed catalogue.
  ensure(reply.id === courseId && reply.communityId === communityId, '课程归属已变化');
  const course = is
    .record({ editVersion: is.string, chapters: is.list(is.record({ id: is.string })) })
    .require(reply, () => new Error('课程目录已变化，请重新核对原批量草稿'));
  validateMediaPreparation(value, course);

  // The files are hashed one after another, and the first that differs ends the check. A file
  // without a readable fingerprint makes `isUnchanged` reject with its own error instead of
  // answering false.
  for (const file of value.files) {
    ensure(await isUnchanged(file, running.isCurrent), '原视频文件已变化，草稿仍保留，请重新选择');
  }
}
