import { createSandbox } from '../../../sandbox/sandbox';
import type { Account } from '../../../sandbox/world/accounts';
import { setHttpTransport } from '../../platform/http.node';
import { saveAccessToken } from '../session/sessionStorage';

const FIVE_HOURS_MS = 18_000_000;

/** A sandbox of its own behind the app's HTTP port: every request of the test goes there. The phone's clock is five hours fast. */
export function connectSandbox(options?: Parameters<typeof createSandbox>[0]) {
  const sandbox = createSandbox({ now: () => Date.now() - FIVE_HOURS_MS, ...options });
  setHttpTransport(sandbox.handle);
  return {
    ...sandbox,
    /** Signs an account in as the app would, with its token in the secure store, and answers the token. */
    signIn: async (account: Account = sandbox.world.accounts.lin): Promise<string> => {
      const token = sandbox.world.sessions.open(account);
      await saveAccessToken(token);
      return token;
    },
  };
}
