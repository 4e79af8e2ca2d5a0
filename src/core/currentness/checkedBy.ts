/** Runs each step between two calls of `check`, which throws once the caller is gone. A failure passes unchecked. */
export const checkedBy =
  (check: () => void) =>
  async <T>(step: () => Promise<T>): Promise<T> => {
    check();
    const result = await step();
    check();
    return result;
  };
