import type { ReactNode } from 'react';

import type { CameraAccess, QrCameraProps } from './ports';

// The Android app isn't linked with the camera's package, which would make it ask for the permission.
const refuse = () => Promise.reject(new Error('This build has no camera.'));

export const cameraAccess: CameraAccess = { permission: refuse, requestPermission: refuse };

export const QrCamera = (_props: QrCameraProps): ReactNode => null;
