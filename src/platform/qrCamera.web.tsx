import jsQR from 'jsqr';
import { useEffect, useEffectEvent, useRef } from 'react';

import type { CameraAccess, QrCameraProps } from './ports';

const LOOK_EVERY_MS = 120;

const openCamera = () => navigator.mediaDevices.getUserMedia({ video: { facingMode: 'environment' } });
const closeCamera = (stream: MediaStream) => stream.getTracks().forEach((track) => track.stop());

export const cameraAccess: CameraAccess = {
  async permission() {
    const { state } = await navigator.permissions.query({ name: 'camera' });
    return { granted: state === 'granted', canAskAgain: state !== 'denied' };
  },
  // A browser asks only when a camera is opened.
  async requestPermission() {
    try {
      closeCamera(await openCamera());
      return { granted: true, canAskAgain: true };
    } catch (error) {
      if (!(error instanceof DOMException && error.name === 'NotAllowedError')) throw error;
      return { ...(await cameraAccess.permission()), granted: false };
    }
  },
};

function codeIn(video: HTMLVideoElement, frame: CanvasRenderingContext2D): string | undefined {
  if (video.readyState < video.HAVE_CURRENT_DATA) return undefined;
  const { videoWidth: width, videoHeight: height } = video;
  Object.assign(frame.canvas, { width, height });
  frame.drawImage(video, 0, 0);
  return jsQR(frame.getImageData(0, 0, width, height).data, width, height)?.data;
}

export function QrCamera({ onCode, onError }: QrCameraProps) {
  const view = useRef<HTMLVideoElement>(null);
  const reportCode = useEffectEvent(onCode);
  const reportError = useEffectEvent(onError);

  useEffect(() => {
    const video = view.current;
    const frame = document.createElement('canvas').getContext('2d', { willReadFrequently: true });
    if (!video || !frame) return reportError();
    let isShown = true;
    const fail = () => isShown && reportError();
    const opening = openCamera();
    opening.then((stream) => {
      video.srcObject = stream;
      stream.getVideoTracks()[0]?.addEventListener('ended', fail);
    }, fail);
    const looking = setInterval(() => {
      const text = codeIn(video, frame);
      if (text !== undefined) reportCode(text);
    }, LOOK_EVERY_MS);
    return () => {
      isShown = false;
      clearInterval(looking);
      opening.then(closeCamera, () => {});
    };
  }, []);

  return <video ref={view} autoPlay muted playsInline style={{ height: '100%', objectFit: 'cover' }} />;
}
