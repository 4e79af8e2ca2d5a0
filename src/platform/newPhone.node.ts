// Kept by the process, since a crash test loads the modules anew and each copy has a state of its own.
const run: typeof globalThis & { phoneResets?: (() => void)[] } = globalThis;

/** Says how a module gets back to the state that it was loaded in. */
export const onNewPhone = (reset: () => void): void => void (run.phoneResets ??= []).push(reset);

/** Every test begins with this, so that none finds what an earlier one has left. */
export const takeNewPhone = (): void => run.phoneResets?.forEach((reset) => reset());

/** Lets go of the modules of a test file that has ended. */
export const forgetPhones = (): void => void (run.phoneResets = []);

/** A list of what happened on the phone, which is empty at the start of each test. */
export function phoneLog<Entry>(): Entry[] {
  const entries: Entry[] = [];
  onNewPhone(() => (entries.length = 0));
  return entries;
}
