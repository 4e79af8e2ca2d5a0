type Call = (...input: unknown[]) => Promise<unknown>;

/** The calls of a native module; null unless it has them all. What they answer is still to be checked. */
export function moduleCalls<Name extends string>(
  module: Record<string, unknown> | null,
  names: readonly Name[],
): Record<Name, Call> | null {
  const hasAll = (found: Record<string, unknown>): found is Record<Name, Call> =>
    names.every((name) => typeof found[name] === 'function');
  return module && hasAll(module) ? module : null;
}
