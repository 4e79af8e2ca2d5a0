import { useState } from 'react';

import { useLease } from '../../core/currentness/useLease';

/** Whether a panel is open. It closes when the app leaves the foreground, and doesn't open meanwhile. */
export function useOpenInFront() {
  const [isOpen, setOpen] = useState(false);
  const close = () => setOpen(false);
  const { isCurrent } = useLease([], { onLeave: close });
  return { isOpen, open: () => setOpen(isCurrent()), close };
}
