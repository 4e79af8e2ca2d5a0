/** Refuses with the sentence unless the rule holds. */
export function ensure(rule: unknown, sentence: string): asserts rule {
  if (!rule) throw new Error(sentence);
}

/** What a reader takes to refuse a value with a plain `Error`. */
export const fault = (sentence: string) => () => new Error(sentence);
