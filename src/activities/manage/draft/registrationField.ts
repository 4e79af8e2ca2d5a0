import { areDistinct } from '../../../core/areDistinct';
import { isKeyOf } from '../../../core/json';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { FIELD_TYPE_LABELS, isChoiceType, MAX_OPTIONS, type RegistrationField } from './activityDraft';
import { draftRecord, trimmedText } from './draftValues';

/** A question as it's typed or as the server has it, trimmed and without its empty options. */
export function registrationField(value: unknown): RegistrationField {
  const field = draftRecord(value);
  const { type, required, options: given } = field;
  const key = trimmedText(field.key, 2, 40);
  if (
    !/^[a-z][a-z0-9_]+$/.test(key) ||
    !isKeyOf(FIELD_TYPE_LABELS, type) ||
    typeof required !== 'boolean' ||
    !Array.isArray(given) ||
    given.length > MAX_OPTIONS
  ) {
    throw new NonpaymentInputError('请检查报名字段的标识、类型和选项');
  }
  const options = given.map((option) => trimmedText(option, 0, 10_000)).filter((option) => option !== '');
  if (!areDistinct(options) || (isChoiceType(type) && options.length === 0)) {
    throw new NonpaymentInputError('选项不能重复，选择类报名字段至少需要一个选项');
  }
  const label = trimmedText(field.label, 1, 60);
  const placeholder = trimmedText(field.placeholder ?? '', 0, 120);
  return { key, label, type, required, placeholder, options };
}
