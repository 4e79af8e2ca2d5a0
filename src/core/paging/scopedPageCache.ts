/** Pages of several accounts, kept apart by account. The one set longest ago goes first. */
export function createScopedPageCache<V>(limit = 24) {
  const entries = new Map<string, V>();
  const scope = (accountId: string) => `${accountId}\u0000`;
  return {
    get: (accountId: string, key: string): V | undefined => entries.get(scope(accountId) + key),

    set(accountId: string, key: string, value: V): void {
      const entry = scope(accountId) + key;
      entries.delete(entry);
      entries.set(entry, value);
      for (const oldest of entries.keys()) {
        if (entries.size <= limit) break;
        entries.delete(oldest);
      }
    },

    clearAccount(accountId: string): void {
      for (const entry of entries.keys()) {
        if (entry.startsWith(scope(accountId))) entries.delete(entry);
      }
    },
  };
}
