import { useEffect, useState } from 'react';

import type { RunningOperation } from '../../core/currentness/createOperations';
import { type OperationOptions, useOperation } from '../../core/currentness/useOperation';
import { useLatest } from '../../navigation/useLatest';
import type { MerchantSession } from '../merchantPorts';
import { useReported } from '../../navigation/useReported';
import { type InvoicingOverrides, type InvoicingPorts, invoicingPorts } from './invoicingPorts';

export interface InvoicingPanelProps extends MerchantSession {
  ports?: InvoicingOverrides;
  onClose: () => void;
  onBusyChange?: (busy: boolean) => void;
}

interface PanelOptions extends Pick<OperationOptions, 'sentenceFor' | 'onLeave'> {
  /** Runs when the panel opens, at each reload and at each return to the app. `ended` fires before the next. */
  load: (ports: InvoicingPorts, running: RunningOperation, ended: AbortSignal) => Promise<string | void>;
  /** The panel counts as busy while its question is open, too. */
  busyWhileAsking?: boolean;
}

/** The life of a panel of the invoicing set-up: one load for each stay, then one operation at a time. */
export function useInvoicingPanel(props: InvoicingPanelProps, options: PanelOptions) {
  const { accountId, communityId, token, ports: overrides } = props;
  const [reloads, setReloads] = useState(0);
  const [hasBegun, setBegun] = useState(false);
  const operation = useOperation([accountId, communityId, token, overrides, reloads], options);
  const { run, isCurrent } = operation;
  const latest = useLatest(options);

  useEffect(() => {
    const stay = new AbortController();
    const ports = invoicingPorts({ accountId, communityId, token }, isCurrent, overrides);
    void run((running) => latest.current.load(ports, running, stay.signal));
    setBegun(true);
    return () => stay.abort();
  }, [accountId, communityId, token, overrides, isCurrent, run, latest]);

  const busy = !hasBegun || operation.busy || (operation.asking && options.busyWhileAsking === true);
  useReported(busy, props.onBusyChange);

  return { ...operation, busy, reload: () => setReloads((count) => count + 1) };
}
