import { refusal } from '../../../core/messages/inputErrors';
import { type Checked, is } from '../../../core/shape';
import { libraryPath, type VideoRequests } from '../videoRequests';
import { bindingRevision, entityId } from '../videoShapes';

interface LessonPlace {
  communityId: string;
  courseId: string;
  lessonId: string;
}

const exactly = (expected: string) => is.string.where((id) => id === expected && entityId.read(id) !== null);

const bindingOf = ({ communityId, courseId, lessonId }: LessonPlace) =>
  is
    .record({
      communityId: exactly(communityId),
      courseId: exactly(courseId),
      lessonId: exactly(lessonId),
      assetId: is.nullable(entityId),
      assetRevision: is.nullable(is.integer(1)),
      bindingRevision,
      state: is.oneOf(['unbound', 'pending', 'ready', 'outdated']),
    })
    .where(({ state, assetId, assetRevision }) =>
      state === 'unbound'
        ? assetId === null && assetRevision === null
        : assetId !== null && (state !== 'ready' || assetRevision !== null),
    );

/** Which video of the library a lesson has. */
export type LessonVideoBinding = Readonly<Checked<typeof bindingOf>>;

export const invalidBinding = refusal('课时绑定信息无效，请重新核对');

export const readAndroidVideoBinding = (value: unknown, expected: LessonPlace): LessonVideoBinding =>
  bindingOf(expected).require(value, invalidBinding);

export async function fetchLessonBinding({ get }: VideoRequests, lesson: LessonPlace, signal: AbortSignal) {
  const reply = await get(`${libraryPath(lesson.communityId)}/bindings/${lesson.lessonId}`, signal);
  return readAndroidVideoBinding(reply, lesson);
}
