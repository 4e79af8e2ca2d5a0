import { expect, test } from 'vitest';

import type { SecureStore } from './ports';
import { createVaultStore } from './vaultStore';

/** Storage that stops answering for good after some steps, as an app that is killed. */
function createPhone() {
  const vault = new Map<string, string>();
  const names = new Set<string>();
  return {
    loseEncryptionKey: () => vault.clear(),
    start(steps = Infinity): SecureStore {
      let left = steps;
      const step = <T>(run: () => T): Promise<T> => {
        if (left === 0) return new Promise(() => {});
        left -= 1;
        return Promise.resolve(run());
      };
      return createVaultStore(
        {
          read: (name) => step(() => vault.get(name) ?? null),
          write: (name, value) => step(() => void vault.set(name, value)),
          remove: (name) => step(() => void vault.delete(name)),
        },
        {
          has: (name) => step(() => names.has(name)),
          add: (name) => step(() => void names.add(name)),
          remove: (name) => step(() => void names.delete(name)),
        },
      );
    },
  };
}

const changes: [string, string | null, (store: SecureStore) => Promise<void>, string | null][] = [
  ['the first write', null, (store) => store.write('key', 'new'), 'new'],
  ['a write over another', 'old', (store) => store.write('key', 'new'), 'new'],
  ['a removal', 'old', (store) => store.remove('key'), null],
];

test.each(changes)(
  'killed at any step of %s, a key has its old or its new value',
  async (_, old, change, next) => {
    for (let steps = 0; steps <= 3; steps += 1) {
      const phone = createPhone();
      if (old !== null) await phone.start().write('key', old);
      const done = await Promise.race([
        change(phone.start(steps)).then(() => true),
        new Promise((resolve) => setTimeout(resolve, 5, false)),
      ]);

      const found = await phone.start().read('key');
      expect(done ? [next] : [old, next]).toContain(found);

      // What was once read is known from then on, so its loss can't be taken for absence.
      phone.loseEncryptionKey();
      const after = phone.start().read('key');
      if (found === null) expect(await after).toBeNull();
      else await expect(after).rejects.toThrow();
    }
  },
);

test.each(['old', null])(
  'a refused write leaves %j, though the phone has the new value in memory',
  async (old) => {
    const vault = new Map(old === null ? [] : [['key', old]]);
    const store = createVaultStore(
      {
        read: async (name) => vault.get(name) ?? null,
        async write(name, value) {
          vault.set(name, value);
          throw new Error('The disk is full.');
        },
        remove: async (name) => void vault.delete(name),
      },
      { has: async () => false, add: async () => {}, remove: async () => {} },
    );
    await expect(store.write('key', 'new')).rejects.toThrow('full');
    expect(await store.read('key')).toBe(old);
  },
);
