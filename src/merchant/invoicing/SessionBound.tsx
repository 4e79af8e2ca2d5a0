import type { ReactElement } from 'react';

import { OpaqueRenderScope } from '../../navigation/useOpaqueRenderKey';
import { Notice } from '../../ui/widgets';
import { isSameSession } from '../merchantPorts';
import type { InvoicingPanelProps } from './useInvoicingPanel';

interface SessionBoundProps {
  session: Pick<InvoicingPanelProps, 'accountId' | 'communityId' | 'token' | 'ports'>;
  /** Shows alone when the ports belong to another session. */
  mismatch: string;
  children: ReactElement;
}

/** Starts a panel afresh for each account, community and token. */
export function SessionBound({ session, mismatch, children }: SessionBoundProps) {
  const { accountId, communityId, token, ports } = session;
  if (ports && !isSameSession(ports, session)) return <Notice danger>{mismatch}</Notice>;
  return <OpaqueRenderScope identity={`${accountId}:${communityId}:${token}`}>{children}</OpaqueRenderScope>;
}
