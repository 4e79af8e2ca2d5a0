import { Camera, CameraView } from 'expo-camera';
import { StyleSheet } from 'react-native';

import type { CameraAccess, QrCameraProps } from './ports';

export const cameraAccess: CameraAccess = {
  permission: () => Camera.getCameraPermissionsAsync(),
  requestPermission: () => Camera.requestCameraPermissionsAsync(),
};

export function QrCamera({ onCode, onError }: QrCameraProps) {
  return (
    <CameraView
      facing="back"
      style={StyleSheet.absoluteFill}
      barcodeScannerSettings={{ barcodeTypes: ['qr'] }}
      onBarcodeScanned={({ type, data }) => type === 'qr' && onCode(data)}
      onMountError={onError}
    />
  );
}
