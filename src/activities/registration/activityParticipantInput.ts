import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { validRecoveryPhone } from '../../core/recoveryRules';

/** A question that the organiser puts to everyone who registers. */
export interface RegistrationField {
  key: string;
  label: string;
  type: 'text' | 'textarea' | 'select' | 'radio' | 'checkbox';
  required: boolean;
  options: readonly string[];
  placeholder?: string;
}

/** By the key of the field. The answer to a checkbox is its chosen options, joined by ",". */
export type RegistrationAnswers = Record<string, string>;

export interface ActivityParticipant {
  attendeeName: string;
  attendeePhone: string;
  formAnswers: RegistrationAnswers;
}

/** Whether a name and a phone number can be sent as they stand. */
export const isAttendee = (name: string, phone: string): boolean =>
  name !== '' && name === name.trim() && name.length <= 80 && validRecoveryPhone(phone);

function chosenOptions({ type }: RegistrationField, answer: string): string[] {
  if (answer === '' || type === 'text' || type === 'textarea') return [];
  return type === 'checkbox' ? answer.split(',') : [answer];
}

function answerTo(field: RegistrationField, answers: RegistrationAnswers): string {
  const { key, label, required, options } = field;
  // The organiser chooses the key, and "constructor" is a key like any other.
  const answer = Object.hasOwn(answers, key) ? (answers[key] ?? '').trim() : '';
  if (required && answer === '') throw new NonpaymentInputError(`请填写${label}`);
  if (answer.length > 500) throw new NonpaymentInputError(`${label}内容过长`);
  if (!chosenOptions(field, answer).every((option) => options.includes(option))) {
    throw new NonpaymentInputError(`${label}选项已变化`);
  }
  return answer;
}

/** What the member typed, as the attendee's part of a registration. */
export function activityParticipantInput(
  activity: { registrationFields: readonly RegistrationField[] },
  typedName: string,
  typedPhone: string,
  answers: RegistrationAnswers,
): ActivityParticipant {
  const attendeeName = typedName.trim();
  const attendeePhone = typedPhone.trim();
  if (!isAttendee(attendeeName, attendeePhone))
    throw new NonpaymentInputError('请填写参加人姓名和有效手机号');
  const entries = activity.registrationFields.map((field) => [field.key, answerTo(field, answers)] as const);
  return { attendeeName, attendeePhone, formAnswers: Object.fromEntries(entries) };
}
