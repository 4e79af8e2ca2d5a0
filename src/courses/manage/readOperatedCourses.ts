/*
 * Reads the bare list of operated courses, refusing the whole list if one entry lacks a valid id,
 * text or count; settlementReadiness is merely converted to text.
 */
import { isUuidText } from '../../core/ids';
import { UserInputError } from '../../core/messages/inputErrors';
import { type Checked, is } from '../../core/shape';
import { textOf } from '../../core/text';

const operatedCourse = is.record({
  id: isUuidText,
  title: is.string,
  status: is.string,
  settlementReadiness: is.readBy(textOf),
  lessonCount: is.integer(0),
  learnerCount: is.integer(0),
  priceMinor: is.integer(0),
});

export type OperatedCourse = Checked<typeof operatedCourse>;

export const readOperatedCourses = (reply: unknown): OperatedCourse[] =>
  is.list(operatedCourse).require(reply, () => new UserInputError('课程列表暂不完整，请重新加载'));
