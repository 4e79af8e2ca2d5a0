/** Refuses with the sentence unless the rule holds. */
export function ensure(rule: unknown, sentence: string): asserts rule {
  if (!rule) throw new Error(sentence);
}
