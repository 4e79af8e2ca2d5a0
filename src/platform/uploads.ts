import { File, UploadType } from 'expo-file-system';

import type { UploadRequest, Uploads } from './ports';
import { withScreenOn } from './screenOn';
import { uploadOf } from './uploadOf';

export const uploads: Uploads = {
  start: (request) => uploadOf((signal) => withScreenOn(() => transfer(request, signal))),
};

async function transfer({ uri, url, method, headers, onProgress }: UploadRequest, signal: AbortSignal) {
  const task = new File(uri).createUploadTask(url, {
    httpMethod: method,
    uploadType: UploadType.BINARY_CONTENT,
    sessionType: 'foreground',
    headers,
    signal,
  });
  const progress = task.addListener('progress', ({ bytesSent, totalBytes }) => {
    // Android forgets a cancel that comes before its request has begun; releasing the task cancels again.
    if (signal.aborted) task.release();
    else onProgress(bytesSent, totalBytes);
  });
  try {
    const { status } = await task.uploadAsync();
    return { status };
  } finally {
    progress.remove();
  }
}
