import { useEffect } from 'react';

import { useLatest } from '../../navigation/useLatest';

/** How a panel that folds open tells the screen around it. */
export interface PanelReports {
  onOpenChange?: (open: boolean) => void;
  /** Gets what closes the panel while it's open, and null otherwise. */
  onCloseReady?: (close: (() => void) | null) => void;
}

/** Reports each change of `open`. A panel that goes away counts as closed. */
export function usePanelReports(reports: PanelReports, open: boolean, close: () => void): void {
  const latest = useLatest({ reports, close });
  useEffect(() => {
    function report(isOpen: boolean): void {
      latest.current.reports.onOpenChange?.(isOpen);
      latest.current.reports.onCloseReady?.(isOpen ? () => latest.current.close() : null);
    }
    report(open);
    return open ? () => report(false) : undefined;
  }, [open, latest]);
}
