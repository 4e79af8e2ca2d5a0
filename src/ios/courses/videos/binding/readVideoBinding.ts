/*
 * Checks an account of which library video a lesson has, and fetches it from the server. A binding
 * is accepted just for the community, course and lesson that were asked for, so a reply about
 * another lesson is refused. Stored observations and bind replies go through the same reader.
 */
import { isUuidText } from '../../../../core/ids';
import { refusal } from '../../../../core/messages/inputErrors';
import { type Checked, is } from '../../../../core/shape';
import { bindingRevision } from '../../../../courses/videos/videoShapes';
import type { CoursePlace } from '../../courseRecord';
import type { VideoRequests } from '../videoRequests';

/**
 * Asset and state must agree: unbound has neither asset nor revision, pending and ready need both,
 * and outdated may lack the revision. An assetId with a null assetRevision is thus accepted as
 * outdated and refused as ready.
 */
const bindingOf = ({ communityId, courseId }: CoursePlace, lessonId: string) =>
  is
    .record({
      communityId: is.equal(communityId),
      courseId: is.equal(courseId),
      lessonId: is.equal(lessonId).where(isUuidText),
      assetId: is.nullable(isUuidText),
      assetRevision: is.nullable(is.integer(0)),
      bindingRevision,
      state: is.oneOf(['unbound', 'pending', 'ready', 'outdated']),
    })
    .where(({ state, assetId, assetRevision }) =>
      state === 'unbound'
        ? assetId === null && assetRevision === null
        : assetId !== null && (state === 'outdated' || assetRevision !== null),
    );

/** Which video of the library a lesson has. Its revision changes whenever that does. */
export type LessonVideoBinding = Checked<typeof bindingOf>;

export const readVideoBinding = (reply: unknown, place: CoursePlace, lessonId: string): LessonVideoBinding =>
  bindingOf(place, lessonId).require(reply, refusal('课时关联信息无法核对，请重新读取'));

export const fetchVideoBinding = async ({ get }: VideoRequests, place: CoursePlace, lessonId: string) =>
  readVideoBinding(await get('video-assets', 'bindings', lessonId), place, lessonId);

/**
 * The right asset isn't enough: while its state is pending or outdated, the lesson doesn't count
 * as bound.
 */
export const isBoundTo = (binding: LessonVideoBinding, assetId: string): boolean =>
  binding.assetId === assetId && binding.state === 'ready';
