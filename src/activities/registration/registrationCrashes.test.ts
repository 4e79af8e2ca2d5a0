import { test } from 'vitest';

import { type Life, surviveCrashes } from '../../core/testing/crashes';

test.each([
  ['free', 0],
  ['paid', 3000],
])('a %s registration survives a crash anywhere', { timeout: 120_000 }, (_, amountMinor) => {
  const load = async ({ sandbox, token }: Life) =>
    (await import('../testing/openRecovery')).openRecovery(sandbox, token, amountMinor);

  return surviveCrashes({
    async write(life) {
      const { open, begin } = await load(life);
      return (await open().hasOriginal()) ? open().retryOriginal() : begin();
    },
    async restart(life) {
      const { state } = await (await load(life)).open().lookup();
      return state === 'empty' ? 'nothing' : state === 'completed' ? 'done' : 'pending';
    },
    // The sandbox gives a member no second seat, but it remembers every key that it was asked with.
    effects: ({ world }) => world.registrations.requests.length,
  });
});
