import { blobAt } from './fileStore.web';
import type { UploadRequest, Uploads } from './ports';
import { uploadOf } from './uploadOf';

/** A page may not set these. They travel under a prefix, which the sandbox's server takes off again. */
const FORBIDDEN =
  /^(accept-(charset|encoding)|connection|content-length|cookie|date|expect|host|keep-alive|origin|referer|te|trailer|transfer-encoding|upgrade|via|(proxy|sec)-.*)$/i;

export const uploads: Uploads = {
  start: (request) => uploadOf((signal) => transfer(request, signal)),
};

async function transfer({ uri, url, method, headers, onProgress }: UploadRequest, signal: AbortSignal) {
  const blob = await blobAt(uri);
  signal.throwIfAborted();
  // `fetch` tells nothing of its progress.
  const request = new XMLHttpRequest();
  request.open(method, url);
  for (const [name, value] of Object.entries(headers)) {
    request.setRequestHeader(FORBIDDEN.test(name) ? `x-sandbox-${name}` : name, value);
  }
  request.upload.onprogress = ({ loaded, total }) => {
    if (!signal.aborted) onProgress(loaded, total);
  };
  signal.addEventListener('abort', () => request.abort());
  await new Promise((resolve) => {
    request.onloadend = resolve;
    // A slice has no type, which the browser would send as a header of its own.
    request.send(blob.slice());
  });
  if (request.status === 0) throw new Error('The upload ended without an answer.');
  return { status: request.status };
}
