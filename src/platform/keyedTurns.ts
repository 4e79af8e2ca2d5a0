/** Runs the tasks of one key one after the other, in the order asked for; a failed one doesn't stop the next. */
export function createKeyedTurns() {
  const last = new Map<string, Promise<void>>();

  return function inTurn<T>(key: string, task: () => Promise<T>): Promise<T> {
    const result = (last.get(key) ?? Promise.resolve()).then(task);
    const settled = result.then(
      () => forget(),
      () => forget(),
    );
    const forget = () => {
      if (last.get(key) === settled) last.delete(key);
    };
    last.set(key, settled);
    return result;
  };
}
