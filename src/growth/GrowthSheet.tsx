import type { ReactNode } from 'react';

import { Modal } from '../ui/Modal';
import { AndroidShellInsetsContext, AndroidSubpageHeader } from '../ui/pageChrome';
import { Screen, useReducedMotionPreference } from '../ui/widgets';

interface GrowthSheetProps {
  title: string;
  backLabel: string;
  testID: string;
  virtualized?: boolean;
  onClose: () => void;
  children: ReactNode;
}

/** A page that slides in over the whole screen. The phone's back button closes it. */
export function GrowthSheet({ title, backLabel, testID, virtualized, onClose, children }: GrowthSheetProps) {
  const reduceMotion = useReducedMotionPreference();
  return (
    <Modal
      aria-label={title}
      animationType={reduceMotion ? 'none' : 'slide'}
      onRequestClose={onClose}
      testID={testID}
    >
      <AndroidShellInsetsContext value={false}>
        <Screen virtualized={virtualized}>
          <AndroidSubpageHeader title={title} backLabel={backLabel} onBack={onClose} />
          {children}
        </Screen>
      </AndroidShellInsetsContext>
    </Modal>
  );
}
