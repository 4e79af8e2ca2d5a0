import type { FinancialSession } from '../../core/finance/financialRequest';

/** The signed-in member, and the community whose books they keep. */
export interface FinanceScope extends FinancialSession {
  communityId: string;
}

/** It holds the token, so it must not become a React key. */
export const scopeText = ({ token, accountId, communityId }: FinanceScope): string =>
  JSON.stringify([token, accountId, communityId]);

export const booksPath = ({ communityId }: FinanceScope): string =>
  `/invoices/communities/${encodeURIComponent(communityId)}`;
