/** How the recovery module is found. It's asked for at each call, and may be missing or of another version. */
export interface RecoveryModulePorts {
  getNative: () => Record<string, unknown> | null | undefined;
  /** The SHA-256 of a text, in hexadecimal. */
  digest?: (text: string) => string | Promise<string>;
}

/** A group of the module's operations, which counts only when all of it is there in version 1. */
export function moduleCalls<const Operation extends string>(
  getNative: RecoveryModulePorts['getNative'],
  needs: { versions: readonly string[]; operations: readonly Operation[] },
  unavailable: () => Error,
) {
  function find() {
    try {
      const native = getNative();
      const isWhole =
        needs.versions.every((name) => native?.[name] === 1) &&
        needs.operations.every((name) => typeof native?.[name] === 'function');
      return isWhole ? native : null;
    } catch {
      return null;
    }
  }

  return {
    available: (): boolean => !!find(),
    async call(name: Operation, ...given: (string | null)[]): Promise<unknown> {
      const native = find();
      const operation = native?.[name];
      if (typeof operation !== 'function') throw unavailable();
      return operation.apply(native, given);
    },
  };
}
