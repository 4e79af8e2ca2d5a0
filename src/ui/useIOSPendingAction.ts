import { useLayoutEffect, useRef, useState } from 'react';

import { isConfirmed } from '../core/isConfirmed';
import { useIOSRouteFocus } from './ios/routeContext';

/** What an action belongs to: a change of any of it drops a confirmation that is still open. */
export interface PendingActionScope {
  accountId?: string | null;
  sessionKey?: string | null;
  entityId?: string | null;
  contextVersion?: string | null;
}

export interface PendingActionHandle {
  perform: (action: () => Promise<void>, confirm?: { title: string; message: string }) => Promise<void>;
  pending: boolean;
  phase: 'idle' | 'confirming' | 'submitting';
}

interface Running {
  stage: 'confirming' | 'submitting';
}

/**
 * Runs one action at a time, after a confirmation where one is given. Without `enabled` nothing is guarded:
 * the action runs at once and no confirmation is shown.
 */
export function useIOSPendingAction(
  scope: PendingActionScope = {},
  { enabled = false }: { enabled?: boolean } = {},
): PendingActionHandle {
  const { focused } = useIOSRouteFocus();
  const [phase, setPhase] = useState<PendingActionHandle['phase']>('idle');
  const current = useRef<Running | null>(null);
  const active = useRef(false);

  const { accountId = null, sessionKey = null, entityId = null, contextVersion = null } = scope;
  useLayoutEffect(() => {
    active.current = focused;
    return () => {
      active.current = false;
    };
  }, [focused]);
  useLayoutEffect(() => {
    if (current.current?.stage !== 'confirming') return;
    current.current = null;
    setPhase('idle');
  }, [accountId, sessionKey, entityId, contextVersion, focused]);

  async function perform(...[action, confirm]: Parameters<PendingActionHandle['perform']>): Promise<void> {
    if (!enabled) return action();
    if (current.current || !active.current) return;
    const own: Running = { stage: confirm ? 'confirming' : 'submitting' };
    current.current = own;
    try {
      setPhase(own.stage);
      if (confirm && !(await isConfirmed(confirm.title, confirm.message, { text: '确认' }))) return;
      if (current.current !== own || !active.current) return;
      own.stage = 'submitting';
      setPhase('submitting');
      await action();
    } finally {
      if (current.current === own) {
        current.current = null;
        setPhase('idle');
      }
    }
  }

  return { perform, pending: phase !== 'idle', phase };
}
