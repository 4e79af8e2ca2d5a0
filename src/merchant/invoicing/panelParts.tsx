import type { ReactElement, ReactNode } from 'react';
import { Text } from 'react-native';

import { OpaqueRenderScope } from '../../navigation/useOpaqueRenderKey';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTypography } from '../../ui/tokens';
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

interface LineProps {
  tone?: 'body' | 'strong' | 'heading' | 'quiet';
  children: ReactNode;
}

export function Line({ tone = 'body', children }: LineProps) {
  return (
    <Text role={tone === 'heading' ? 'heading' : undefined} style={useStyles()[tone]}>
      {children}
    </Text>
  );
}

const useStyles = paletteStyles((palette) => ({
  body: { ...socialTypography.feedBody, color: palette.text },
  strong: { ...socialTypography.button, fontWeight: '700', color: palette.text },
  heading: { ...socialTypography.button, marginTop: 8, color: palette.text },
  quiet: { ...socialTypography.meta, color: palette.secondaryText },
}));
