import { useCallback, useRef, useState } from 'react';

import { type RechargeQuote, validQuote } from '../../core/finance/funding';
import { customRechargeMinor } from '../../core/money';

/** The quote that a member is about to pay: one on offer, or the server's answer to a typed amount. */
export function useQuoteChoice(accountId: string, distribution: string) {
  const [text, setText] = useState('');
  const [quote, setQuote] = useState<RechargeQuote | null>(null);
  const generation = useRef(0);
  const priceMinor = customRechargeMinor(text);
  const isValid = (offer: unknown) => validQuote(offer, accountId, distribution);

  function choose(typed: string, offer: RechargeQuote | null): void {
    generation.current += 1;
    setText(typed);
    setQuote(offer);
  }

  return {
    text,
    quote,
    isValid,
    hasAmount: priceMinor !== null,
    type: (typed: string) => choose(typed, null),
    select: (offer: RechargeQuote) => choose('', offer),
    clear: useCallback(() => setQuote(null), []),
    /** Asks what the typed amount buys. The answer is dropped when the member has chosen otherwise meanwhile. */
    async ask(quoteFor: (priceMinor: number) => Promise<RechargeQuote>) {
      const asked = generation.current;
      setQuote(null);
      const answer = priceMinor === null ? null : await quoteFor(priceMinor).catch(() => null);
      const failed = !isValid(answer) || answer?.priceMinor !== priceMinor;
      const overtaken = generation.current !== asked;
      if (!failed && !overtaken) setQuote(answer);
      return { failed, overtaken };
    },
  };
}
