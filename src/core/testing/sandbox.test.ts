import { expect, test } from 'vitest';

import { apiRequest } from '../api';
import { connectSandbox } from './sandbox';

test("the app's own client reaches the sandbox as a signed-in member", async () => {
  const { signIn, world, log } = connectSandbox();
  expect(await apiRequest('/auth/me', {}, await signIn())).toMatchObject({ id: world.accounts.lin.id });
  expect(log).toHaveLength(1);
});
