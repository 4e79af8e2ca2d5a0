import { open } from 'node:fs/promises';

import { pathOf } from './files.node';
import { send } from './http.node';
import type { UploadRequest, Uploads } from './ports';
import { uploadOf } from './uploadOf';

const CHUNK = 64 * 1024;

export const uploads: Uploads = {
  start: (request) => uploadOf((signal) => transfer(request, signal)),
};

async function transfer({ uri, url, method, headers, onProgress }: UploadRequest, signal: AbortSignal) {
  const file = await open(pathOf(uri));
  try {
    const { size } = await file.stat();
    signal.throwIfAborted();
    let sent = 0;
    const pull = async (stream: ReadableStreamDefaultController<Uint8Array>) => {
      const { buffer, bytesRead } = await file.read(Buffer.allocUnsafe(CHUNK));
      signal.throwIfAborted();
      if (bytesRead === 0) return stream.close();
      stream.enqueue(buffer.subarray(0, bytesRead));
      onProgress((sent += bytesRead), size);
    };
    const withLength = new Headers(headers);
    if (!withLength.has('content-length')) withLength.set('content-length', String(size));
    const init = {
      method,
      headers: Object.fromEntries(withLength),
      body: new ReadableStream({ pull }, { highWaterMark: 0 }),
      duplex: 'half',
      signal,
      // Ready to follow a redirect, Node's client would keep all that it has sent.
      redirect: 'error',
      window: null,
    } as const;
    const { status, body } = await send(url, init);
    await body?.cancel();
    return { status };
  } finally {
    await file.close();
  }
}
