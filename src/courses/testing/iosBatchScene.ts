/*
 * Prepares a batch of course videos on iOS for tests, from files on the phone to the clients that
 * register, send and bind them. The clients share one context, and `storage` carries the batch
 * from one step to the next: `register` goes on with what it finds there, and `transfer` reads it
 * to know what to send. A test therefore registers before it transfers.
 */
import type { Sandbox } from '../../../sandbox/sandbox';
import { addFile } from '../../platform/files.node';
import { prepareVideoFiles } from '../../ios/courses/media/preparedVideoFiles';
import { createBatchRegistration } from '../../ios/courses/videos/batch/createBatchRegistration';
import { videoBatchStorage } from '../../ios/courses/videos/batch/videoBatchStorage';
import { createVideoBinding } from '../../ios/courses/videos/binding/createVideoBinding';
import { createVideoBatchTransfer } from '../../ios/courses/videos/transfer/createVideoBatchTransfer';
import { videoRequests } from '../../ios/courses/videos/videoRequests';

export const REGISTER = 'POST /communities/{id}/video-batches';
export const GRANT = 'POST /communities/{id}/video-batches/{batchId}/items/{itemId}/upload';
export const CANCEL = 'POST /communities/{id}/video-batches/{batchId}/cancel';
export const NOTICE = 'POST /communities/{id}/video-assets/{assetId}/transferred';
export const BIND = 'POST /communities/{id}/video-assets/{assetId}/bind';
export const PUT = 'PUT /{...key}';

const always = () => true;
const nothing = () => {};

/** Videos on the phone. Each holds its own name. */
export const filmed = (...names: string[]) =>
  prepareVideoFiles(
    names.map((name) => ({ name, uri: addFile(name, name) })),
    [],
    always,
  );

/** A draft of `lin` whose last chapter has three empty video lessons, and the clients that fill them. */
export function batchScene({ world }: Sandbox, token: string) {
  const course = world.courses.titled('自己动手修旧书');
  const lessons = course.chapters.at(-1)!.lessons;
  const context = {
    token,
    accountId: world.accounts.lin.id,
    communityId: course.communityId,
    courseId: course.id,
  };
  // The controller itself isn't kept, so this signal never aborts.
  const { signal } = new AbortController();
  const storage = videoBatchStorage(context);
  const registration = createBatchRegistration(context, { signal, isCurrent: always }, nothing);
  const readCourse = () => videoRequests(context, signal, always, '').course('');

  async function select(...names: string[]) {
    const files = await filmed(...names);
    // Files and lessons are paired by position: the first name goes to `lessons[0]`, the second to
    // `lessons[1]`. More names than lessons would throw at `.id`.
    const targets = Object.fromEntries(
      files.map(({ fingerprint }, index) => [fingerprint, lessons[index]!.id]),
    );
    return { course: await readCourse(), files, targets, stored: await storage.read() };
  }

  /** Registers these files for the first lessons, or goes on with the request that is stored. */
  async function register(...names: string[]) {
    // A stored request wins: the names passed in are then ignored and no new files are made.
    const stored = await storage.read();
    if (stored) return registration.submit(stored);
    const selection = await select(...names);
    const confirmation = await registration.prepareConfirmation(selection, false);
    // The same `selection` has to go into the confirmation and the creation, as the targets are
    // keyed by the fingerprints of its files. Only the created request is submitted.
    return registration.submit(await registration.create(confirmation, selection));
  }

  return {
    course,
    lessons,
    context,
    signal,
    storage,
    registration,
    readCourse,
    select,
    register,
    // A function, unlike `binding`, because the stored batch exists only after registering; it's
    // read anew on each call.
    transfer: async () =>
      createVideoBatchTransfer(context, (await storage.read())!, always, nothing, nothing),
    binding: createVideoBinding(context, always, nothing),
    readyVideo: world.videoLibrary.videos.find(({ title }) => title === '熬一碗浆糊')!,
  };
}
