import { useEffect, useEffectEvent, useState } from 'react';

import type { SentenceFor } from '../../../core/currentness/createOperations';
import { useOperation } from '../../../core/currentness/useOperation';
import { useScoped } from '../../../core/currentness/useScoped';
import { useIOSRouteFocus } from '../../../ui/ios/routeContext';
import type { MerchantContext } from './merchantAccess';

export interface SavingPanelProps<Fields> {
  context: MerchantContext;
  fields: Fields;
  disabled: boolean;
  onAdopt: (fields: Fields) => void;
  /** Keeps the base form on the phone, before anything is sent. */
  onPreserve: () => Promise<void>;
  onAccessLost: (error: unknown) => void;
}

interface PanelKind {
  /** What the platform held when the panel was drawn. Another basis starts it afresh. */
  basis?: string;
  journalOf: (context: MerchantContext) => { read: () => Promise<{ stage: string } | null> };
  unreadable: string;
  sentenceFor: SentenceFor;
}

/** A panel that saves a part of the base form: its one operation, its journal's state and the owner's consent. */
export function useSavingPanel<Fields>(
  { context, fields, disabled }: SavingPanelProps<Fields>,
  { basis, journalOf, unreadable, sentenceFor }: PanelKind,
) {
  const isWanted = useIOSRouteFocus().focused && !disabled;
  const scope = [context.token, context.accountId, context.communityId, basis, isWanted];
  const operation = useOperation(scope, { active: isWanted, sentenceFor });
  const { isCurrent, say } = operation;

  const [readUnder, setReadUnder] = useState<{ isCurrent: () => boolean } | null>(null);
  const [pending, setPending] = useState(false);
  async function readJournal(): Promise<boolean> {
    const isPending = (await journalOf(context).read())?.stage === 'pending';
    if (isCurrent()) {
      setPending(isPending);
      setReadUnder({ isCurrent });
    }
    return isPending;
  }
  const enter = useEffectEvent(() => readJournal().catch(() => say(unreadable, { failed: true })));
  useEffect(() => {
    if (isCurrent()) void enter();
  }, [isCurrent]);

  // Consent is given to what was on the screen at that moment, and ends with any change of it.
  const isUnchanged = useScoped([...scope, JSON.stringify(fields)], (isLatest) => isLatest);
  const [consentTo, setConsentTo] = useState<{ isUnchanged: () => boolean } | null>(null);

  return {
    ...operation,
    isIdle: operation.active && !operation.busy,
    loaded: readUnder?.isCurrent === isCurrent,
    pending,
    setPending,
    readJournal,
    forgetJournal: () => setReadUnder(null),
    isUnchanged,
    consented: consentTo?.isUnchanged === isUnchanged,
    setConsented: (isGiven: boolean) => setConsentTo(isGiven ? { isUnchanged } : null),
  };
}
