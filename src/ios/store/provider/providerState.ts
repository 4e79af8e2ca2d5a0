import { createViewState } from '../../../core/createViewState';
import { parsePendingPurchase, type PendingStorePurchase } from '../pendingPurchase';
import { migrateLegacyPendingPurchase, readPendingPurchase } from './pendingStorage';

export type BannerTone = 'wait' | 'error' | 'success';

export interface ProviderView {
  connected: boolean;
  /** The record that the provider works on. */
  pending: PendingStorePurchase | null;
  lastCompleted: PendingStorePurchase | null;
  iosLedgerRevision: number;
  message: string;
  tone: BannerTone;
}

/** A step with the server. While a recovery is in flight, nothing is confirmed. */
interface InFlight {
  value: string;
  isRecovery: boolean;
}

const MAX_COMPLETED = 128;

export type ProviderState = ReturnType<typeof createProviderState>;

/** What a provider keeps for its whole life, across tokens and accounts. */
export function createProviderState() {
  const view = createViewState<ProviderView>({
    connected: false,
    pending: null,
    lastCompleted: null,
    iosLedgerRevision: 0,
    message: '',
    tone: 'wait',
  });
  const completed = new Set<string>();
  let inFlight: InFlight | null = null;

  return {
    ...view,
    policyGeneration: 0,
    revoked: new Set<string>(),
    /** The orders that the store has reported a payment for, confirmed or not. */
    paid: new Set<string>(),
    /** The orders that are on their way to the store's sheet. */
    dispatching: new Set<string>(),
    isCompleted: (key: string) => completed.has(key),
    rememberCompletedToken(key: string): void {
      if (completed.size >= MAX_COMPLETED) completed.clear();
      completed.add(key);
    },

    inFlight: () => inFlight,
    async whileInFlight<T>(own: InFlight, step: () => Promise<T>): Promise<T> {
      inFlight = own;
      try {
        return await step();
      } finally {
        if (inFlight === own) inFlight = null;
      }
    },

    /** Forgets the account before, and takes up what this one has left unfinished. */
    async enterAccount(userId: string, isCurrent: () => boolean): Promise<void> {
      inFlight = null;
      view.change({ pending: null, lastCompleted: null, message: '' });
      // The old record is tried again at the next start, and mustn't hide the account's own.
      await migrateLegacyPendingPurchase().catch(() => {});
      const pending = parsePendingPurchase(await readPendingPurchase(userId));
      if (!isCurrent() || pending?.ownerUserId !== userId) return;
      view.change({ pending, message: '正在恢复上次未完成的平台购买…', tone: 'wait' });
    },
  };
}
