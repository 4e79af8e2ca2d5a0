/*
 * Plays a member who sends a batch of two videos through the Expo clients. `prepare` picks the
 * takes, pairs them with lessons and prepares the registration; `pick` chooses files again for
 * sending; `transferOf` builds the transfer from the stored record. Between `prepare` and
 * `transferOf` the test itself has to get the batch registered.
 */
import type { Sandbox } from '../../../sandbox/sandbox';
import { willPickFiles } from '../../platform/documentPicker.node';
import { lessonsOf } from '../authoring/managedCourse';
import { pickCourseFile } from '../media/pickCourseFile';
import { batchFileOf, pickVideoBatchFiles } from '../videos/batch/batchSelection';
import { createExpoVideoBatchRegistration } from '../videos/batch/createExpoVideoBatchRegistration';
import { createExpoBatchVideoTransfer } from '../videos/transfer/createExpoBatchVideoTransfer';

export const TAKES = [
  { name: '工具.mp4', content: '第一段' },
  { name: '补纸.mov', content: '第二段录像' },
];

/** A draft of `lin` with unpublished video lessons, and the steps of a batch for the first two. */
export function videoScene({ world }: Sandbox, token: string, isCurrent = () => true) {
  const course = world.courses.titled('自己动手修旧书');
  const lessons = lessonsOf(course);
  const context = {
    accountId: world.accounts.lin.id,
    token,
    communityId: course.communityId,
    courseId: course.id,
  };
  const registration = createExpoVideoBatchRegistration(context, isCurrent);
  const { signal } = new AbortController();

  /** The files as the member picks them again, one by one, to send them. */
  async function pick(takes = TAKES) {
    const files = [];
    for (const take of takes) {
      // The picker is told its answer before each call, so every round yields exactly the take
      // it's about.
      willPickFiles([take]);
      files.push((await pickCourseFile('video'))!);
    }
    return files;
  }

  async function prepare(allowNewAttempt = false) {
    willPickFiles(TAKES);
    // Paired by position: the first take goes to `lessons[0]`, the second to `lessons[1]`. `rows`
    // keeps the picked files for `rememberFiles`, while `files` holds what is made of them for the
    // request.
    const rows = (await pickVideoBatchFiles()).map((file, index) => ({ file, lessonId: lessons[index]!.id }));
    const files = rows.map(({ file, lessonId }) => batchFileOf(file, lessonId));
    return registration.prepare(files, signal, allowNewAttempt, (record) =>
      registration.rememberFiles(record, rows),
    );
  }

  /** The transfer of an item of the batch that is registered. */
  async function transferOf(index: number) {
    const record = await registration.restore();
    // Besides guarding the order of steps, this narrows the type: `receipt` is read only from a
    // registered record.
    if (record?.phase !== 'registered') throw new Error('No batch is registered.');
    const { receipt, body } = record;
    // One index serves both lists, so the receipt's items are taken to be in the order of the
    // files sent.
    const [item, file] = [receipt.items[index]!, body.files[index]!];
    return createExpoBatchVideoTransfer(
      context,
      receipt,
      item.id,
      file,
      isCurrent,
      true,
      body.idempotencyKey,
    );
  }

  return { course, lessons, context, registration, signal, pick, prepare, transferOf };
}
