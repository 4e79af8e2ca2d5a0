import type { ReactNode } from 'react';

import { Modal } from '../ui/Modal';
import { AndroidShellInsetsContext, AndroidSubpageHeader } from '../ui/pageChrome';
import { Screen, useReducedMotionPreference } from '../ui/widgets';

interface GrowthSheetProps {
  title: string;
  backLabel: string;
  testID: string;
  /** Makes a long page of the children, which draws only the rows in sight, and stands above them. */
  aboveRows?: ReactNode;
  onClose: () => void;
  children: ReactNode;
}

/** A page that slides in over the whole screen. The phone's back button closes it. */
export function GrowthSheet({ title, backLabel, testID, aboveRows, onClose, children }: GrowthSheetProps) {
  const reduceMotion = useReducedMotionPreference();
  const header = <AndroidSubpageHeader title={title} backLabel={backLabel} onBack={onClose} />;
  return (
    <Modal
      aria-label={title}
      animationType={reduceMotion ? 'none' : 'slide'}
      onRequestClose={onClose}
      testID={testID}
    >
      <AndroidShellInsetsContext value={false}>
        {aboveRows === undefined ? (
          <Screen>
            {header}
            {children}
          </Screen>
        ) : (
          <Screen
            virtualized
            keptAbove={
              <>
                {header}
                {aboveRows}
              </>
            }
          >
            {children}
          </Screen>
        )}
      </AndroidShellInsetsContext>
    </Modal>
  );
}
