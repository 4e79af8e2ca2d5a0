import { idOf } from '../ids';
import { addToWorld, type World } from '../world';
import type { Community } from './communities';

/** The account with which a community collects money itself, and the seller on its invoices. */
export interface Merchant {
  /** What other records call `merchantProfileId`. */
  id: string;
  communityId: string;
  legalName: string;
  taxNo: string;
  status: 'active' | 'suspended';
  riskStatus: 'clear' | 'frozen';
  openedAt: string;
}

/** An application has this id before it's approved, and the account keeps it. */
export const merchantProfileIdOf = (communityId: string) => idOf(`merchant of ${communityId}`);

function createMerchants({ communities, timestamp }: World) {
  const all: Merchant[] = [];

  /** Gives a community its account. */
  function open({ id, name, numericId }: Community, facts: Partial<Merchant> = {}): Merchant {
    const merchant: Merchant = {
      id: merchantProfileIdOf(id),
      communityId: id,
      legalName: `${name}工作室`,
      taxNo: `92330100MA${String(numericId).padStart(7, '0')}X`,
      status: 'active',
      riskStatus: 'clear',
      openedAt: timestamp(),
      ...facts,
    };
    all.push(merchant);
    return merchant;
  }

  // These sell nothing so far. A community that is founded later has no account either.
  const without = [communities.oldtown, communities.birds, communities.bookswap];
  for (const community of communities.original) {
    if (!without.includes(community)) open(community, { openedAt: community.createdAt });
  }

  return {
    all,
    open,
    /** Null for a community without an account. */
    of: (communityId: string | null) => all.find((one) => one.communityId === communityId) ?? null,
  };
}

declare module '../world' {
  interface World {
    merchants: ReturnType<typeof createMerchants>;
  }
}

addToWorld('merchants', createMerchants);
