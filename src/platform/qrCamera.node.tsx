import { useEffect } from 'react';

import { onNewPhone } from './newPhone.node';
import type { CameraAccess, CameraPermission, QrCameraProps } from './ports';

const GRANTED = { granted: true, canAskAgain: true };
let answer: CameraPermission | Error = GRANTED;

/** The cameras that are running. A test holds a code in front of one, or breaks it. */
export const runningCameras = new Set<QrCameraProps>();

/** What the member answers to the system's question; an error for a phone without a camera. */
export const setCameraAnswer = (next: typeof answer) => void (answer = next);

export const cameraAccess: CameraAccess = {
  permission: async () => ({ granted: false, canAskAgain: true }),
  async requestPermission() {
    if (answer instanceof Error) throw answer;
    return answer;
  },
};

export function QrCamera(props: QrCameraProps) {
  useEffect(() => {
    runningCameras.add(props);
    return () => void runningCameras.delete(props);
  });
  return null;
}

onNewPhone(() => setCameraAnswer(GRANTED));
