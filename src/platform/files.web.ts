import { md5 } from '@noble/hashes/legacy.js';
import { bytesToHex } from '@noble/hashes/utils.js';

import { blobAt, CACHE, findBlob, namesIn, putBlob, removeBlobs } from './fileStore.web';
import type { Files } from './ports';

const SLICE = 2 * 1024 * 1024;

const shown = new Map<string, string>();

export const files: Files = {
  cacheDirectory: () => CACHE,
  async info(uri, options) {
    const blob = await findBlob(uri);
    if (!blob) {
      const isDirectory = uri === CACHE || (await namesIn(uri)).length > 0;
      return { exists: isDirectory, isDirectory, size: 0 };
    }
    const info = { exists: true, isDirectory: false, size: blob.size, mimeType: blob.type || undefined };
    return options?.md5 ? { ...info, md5: await md5Of(blob) } : info;
  },
  readBytes: async (uri) => new Uint8Array(await (await blobAt(uri)).arrayBuffer()),
  writeText: write,
  writeBytes: write,
  list: namesIn,
  async remove(uri) {
    await removeBlobs(uri);
    stopShowing(uri);
  },
  async displayUri(uri) {
    const blob = await findBlob(uri);
    if (blob && !shown.has(uri)) shown.set(uri, URL.createObjectURL(blob));
    return shown.get(uri) ?? uri;
  },
};

async function write(uri: string, content: BlobPart): Promise<void> {
  await putBlob(uri, new Blob([content]));
  stopShowing(uri);
}

function stopShowing(uri: string): void {
  const url = shown.get(uri);
  if (url) URL.revokeObjectURL(url);
  shown.delete(uri);
}

/** All of it passes through one buffer, and the page can draw between two slices. */
async function md5Of(blob: Blob): Promise<string> {
  const hash = md5.create();
  let buffer = new ArrayBuffer(SLICE);
  for (let at = 0; at < blob.size; at += SLICE) {
    const reader = blob
      .slice(at, at + SLICE)
      .stream()
      .getReader({ mode: 'byob' });
    for (let done = false; !done;) {
      const next = await reader.read(new Uint8Array(buffer));
      if (!next.value) throw new Error('The file can no longer be read.');
      hash.update(next.value);
      buffer = next.value.buffer;
      done = next.done;
    }
  }
  return bytesToHex(hash.digest());
}
