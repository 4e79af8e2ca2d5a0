import { randomUUID } from 'node:crypto';

/** What a member does with a card in WeChat, and the code that WeChat then gives the app, if any. */
const CODES = { send: 0, cancel: -2, fail: -1, 'get lost': null };
export type ShareDecision = keyof typeof CODES;

export const isShareDecision = (value: unknown): value is ShareDecision =>
  typeof value === 'string' && Object.hasOwn(CODES, value);

export interface ShareCard {
  title: string;
  description: string;
  url: string;
  scene: 'session' | 'timeline';
}

export interface Share {
  id: string;
  card: ShareCard;
  decision: ShareDecision | null;
  answer: Promise<{ code: number }>;
  leave: (answer: { code: number }) => void;
}

/** WeChat's side of sharing: the cards that phones have handed over, newest first. */
export function createShares() {
  const all: Share[] = [];
  const shares = {
    all,
    /** What the next members do, in turn; without an entry they wait for `decide`. */
    next: [] as ShareDecision[],

    open(card: ShareCard): Share {
      let leave: Share['leave'] = () => {};
      const answer = new Promise<{ code: number }>((resolve) => (leave = resolve));
      const share: Share = { id: randomUUID(), card, decision: null, answer, leave };
      all.unshift(share);
      const decision = shares.next.shift();
      if (decision) shares.decide(share, decision);
      return share;
    },

    decide(share: Share, decision: ShareDecision): void {
      if (share.decision) return;
      share.decision = decision;
      const code = CODES[decision];
      if (code !== null) share.leave({ code });
    },
  };
  return shares;
}
