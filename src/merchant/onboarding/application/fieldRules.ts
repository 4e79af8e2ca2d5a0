import { NonpaymentInputError } from '../../../core/messages/inputErrors';

export function demand(condition: unknown, sentence: string): asserts condition {
  if (!condition) throw new NonpaymentInputError(sentence);
}

export const isOneLine = (text: string): boolean => !/[^ -\uffff]/.test(text);

/** The text as it's sent. */
export function requiredText(typed: string | undefined, min = 1, max = 512): string {
  const text = typed?.trim() ?? '';
  demand(text.length >= min && text.length <= max && isOneLine(text), '请补齐有效资料后再继续');
  return text;
}
