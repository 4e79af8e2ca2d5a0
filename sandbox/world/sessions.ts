/*
 * Maps each token to the account it was opened for, so one account can have several sessions at a
 * time.
 */
import { newToken } from '../ids';
import { addToWorld } from '../world';
import type { Account } from './accounts';

function createSessions() {
  const accounts = new Map<string, Account>();
  return {
    /** Signs an account in and answers its token. */
    open(account: Account): string {
      const token = newToken();
      accounts.set(token, account);
      return token;
    },
    accountOf: (token: string) => accounts.get(token) ?? null,
    close(token: string): void {
      accounts.delete(token);
    },
    closeAllOf(account: Account, kept?: string | null): void {
      // Compares account objects and not ids. Without `kept`, every session of the account ends. A
      // `Map` may lose entries while it's being walked.
      for (const [token, owner] of accounts) if (owner === account && token !== kept) accounts.delete(token);
    },
  };
}

declare module '../world' {
  interface World {
    sessions: ReturnType<typeof createSessions>;
  }
}

addToWorld('sessions', createSessions);
