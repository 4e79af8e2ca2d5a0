/*
 * Keeps a course's bind commands on the phone as one ordered list. readCommands checks the list
 * both when it's loaded and before it's saved, and save also compares it with the stored one, so a
 * stored request keeps its place and its terms. What may change is a command's status and its
 * observation of the lesson.
 */
import { haveDistinctIds } from '../../../../core/areDistinct';
import { ensure } from '../../../../core/ensure';
import { isUuidText } from '../../../../core/ids';
import { isSameJsonText } from '../../../../core/json';
import { refusal } from '../../../../core/messages/inputErrors';
import { type Checked, is } from '../../../../core/shape';
import { bindingRevision } from '../../../../courses/videos/videoShapes';
import { type CoursePlace, type CourseRecord, courseRecord } from '../../courseRecord';
import { type LessonVideoBinding, readVideoBinding } from './readVideoBinding';

const MAX_COMMANDS = 50;
const UNREADABLE = '本机关联记录无法读取，原记录仍保留';

const requestFields = {
  id: isUuidText,
  lessonId: isUuidText,
  assetId: isUuidText,
  expectedBindingRevision: bindingRevision,
  expectedAssetRevision: is.integer(0),
};
/** What was asked of the server, and so may never change. */
const request = is.record(requestFields);
/**
 * A confirmed command must carry an observation of the lesson; pending and conflict may have none.
 */
const command = is
  .record({
    ...requestFields,
    status: is.oneOf(['pending', 'confirmed', 'conflict']),
    observation: is.unknown,
  })
  .where(({ status, observation }) => status !== 'confirmed' || Boolean(observation));

/** One request to bind, with the lesson's binding as it was last seen. */
export type BindingCommand = Omit<Checked<typeof command>, 'observation'> & {
  observation: LessonVideoBinding | null;
};
export type StoredVideoBindings = CourseRecord<{ commands: BindingCommand[] }>;

/**
 * With no stored record the list is missing, and nothing counts as pending.
 */
export const hasPending = (commands: readonly BindingCommand[] = []): boolean =>
  commands.some(({ status }) => status === 'pending');

/** A course's requests to bind, oldest first. The list only grows, and not while one is pending. */
export function videoBindingStorage(place: CoursePlace) {
  function readCommands(list: unknown): BindingCommand[] {
    // A list of 50 still passes; a 51st command is refused before anything is written, and no old
    // one is dropped to make room.
    ensure(Array.isArray(list) && list.length <= MAX_COMMANDS, UNREADABLE);
    return is
      .list(command)
      .where(haveDistinctIds)
      .require(list, refusal('本机关联记录内容无法确认，请保留原记录'))
      .map(({ observation, ...rest }) => ({
        ...rest,
        observation: observation === null ? null : readVideoBinding(observation, place, rest.lessonId),
      }));
  }

  const record = courseRecord(place, {
    prefix: 'ios_video_binding_',
    maxLength: 120_000,
    sentences: {
      unreadable: UNREADABLE,
      foreign: UNREADABLE,
      changed: '本机关联记录已变化，请重新读取',
      tooLarge: '本机关联历史已满，请保留记录后处理',
    },
    readContent: ({ commands }) => ({ commands: readCommands(commands) }),
  });

  async function save(list: BindingCommand[], expectedRevision: number | null, isCurrent: () => boolean) {
    const commands = readCommands(list);
    return record.save(expectedRevision, isCurrent, (stored) => {
      ensure(!stored || continues(stored.commands, commands), '原关联请求不能覆盖或跳过，请先查询原目标');
      return { commands };
    });
  }

  return { read: record.read, save };
}

/**
 * With 3 stored commands and none pending, the next list may have up to 4; with one pending, up to
 * 3, so it can be settled but not followed. A shorter list fails too, as a stored command then has
 * no counterpart. Reading through request leaves status and observation out of the comparison.
 */
const continues = (old: BindingCommand[], next: BindingCommand[]) =>
  next.length <= old.length + (hasPending(old) ? 0 : 1) &&
  old.every((kept, index) => isSameJsonText(request.read(kept), request.read(next[index])));
