import { nativeModules } from './nativeModules';

type Module = Record<string, unknown>;

/**
 * The look-up of a module, or of one group of its functions, that we have written in TypeScript. `make` runs on
 * the first look-up, and answers null where the work can't be done.
 *
 * A native module of that name comes first if it has any member of the group. The two are never mixed, since
 * each keeps a state of its own.
 */
export function ownModule(name: string, make: () => object | null): () => Module | null {
  let own: Module | null | undefined;
  return () => {
    if (own === undefined) {
      const made = make();
      own = made && { ...made };
    }
    const native = nativeModules.find(name);
    const isReplaced = native && Object.keys(own ?? {}).some((member) => native[member] !== undefined);
    return isReplaced ? native : (own ?? native);
  };
}
