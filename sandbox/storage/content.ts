import { createHash, randomUUID } from 'node:crypto';
import { closeSync, openSync, readSync, unlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

const MOST_IN_MEMORY = 4 * 1024 * 1024;

export interface Content {
  byteSize: number;
  /** Both digests are hexadecimal, in lower case. */
  md5: string;
  sha256: string;
  /** The bytes from `start` up to, but without, `end`. Without arguments it reads them all. */
  read(start?: number, end?: number): Buffer;
  discard(): void;
}

/** Collects bytes as they come. Small contents stay in memory and large ones go to a file. */
export function collectContent() {
  const md5 = createHash('md5');
  const sha256 = createHash('sha256');
  const chunks: Uint8Array[] = [];
  let file: number | null = null;
  let byteSize = 0;

  function read(start = 0, end = byteSize): Buffer {
    if (file === null) return Buffer.concat(chunks).subarray(start, end);
    const bytes = Buffer.allocUnsafe(Math.min(end, byteSize) - start);
    return bytes.subarray(0, readSync(file, bytes, { position: start }));
  }

  function discard(): void {
    if (file !== null) closeSync(file);
    file = null;
    chunks.length = 0;
  }

  return {
    add(chunk: Uint8Array): void {
      md5.update(chunk);
      sha256.update(chunk);
      byteSize += chunk.length;
      chunks.push(chunk);
      if (byteSize <= MOST_IN_MEMORY) return;
      file ??= openNamelessFile();
      for (const waiting of chunks.splice(0)) writeFileSync(file, waiting);
    },
    finish: (): Content => ({
      byteSize,
      md5: md5.digest('hex'),
      sha256: sha256.digest('hex'),
      read,
      discard,
    }),
    discard,
  };
}

/** A file without a name goes with the process, however that ends. */
function openNamelessFile(): number {
  const name = path.join(tmpdir(), `zentrova-object-${randomUUID()}`);
  const file = openSync(name, 'wx+', 0o600);
  unlinkSync(name);
  return file;
}
