/** Things of one kind that several areas add from their own files, each under a name that only one may take. */
export function createRegistry<Entry>(kind: string) {
  const entries = new Map<string, Entry>();
  return {
    add(name: string, entry: Entry): void {
      if (entries.has(name)) throw new Error(`Two ${kind} are called '${name}'.`);
      entries.set(name, entry);
    },
    /** The name may come straight from a request. */
    get: (name: unknown): Entry | null => (typeof name === 'string' ? (entries.get(name) ?? null) : null),
    entries: () => entries.entries(),
  };
}
