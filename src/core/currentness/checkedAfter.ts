/** Makes the wrapper for each step of a run: it awaits the step, and goes on only if `check` then lets it. */
export const checkedAfter =
  (check: () => void) =>
  async <T>(step: T | Promise<T>): Promise<T> => {
    const result = await step;
    check();
    return result;
  };
