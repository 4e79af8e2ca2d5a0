import { createHash, randomUUID } from 'node:crypto';
import { mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { open, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { threadId } from 'node:worker_threads';

import type { Files } from './ports';

const DOCUMENTS = 'content://documents';
const TYPES: Partial<Record<string, string>> = {
  '.csv': 'text/csv',
  '.gif': 'image/gif',
  '.jpeg': 'image/jpeg',
  '.jpg': 'image/jpeg',
  '.mp3': 'audio/mpeg',
  '.mp4': 'video/mp4',
  '.pdf': 'application/pdf',
  '.png': 'image/png',
  '.txt': 'text/plain',
  '.webp': 'image/webp',
  '.zip': 'application/zip',
};

// Named after the process, so that an app which a test starts again finds the files of its earlier life.
const root = () => path.join(tmpdir(), `zentrova-phone-${process.pid}-${threadId}`);

function folder(...names: string[]): string {
  const made = path.join(root(), ...names);
  mkdirSync(made, { recursive: true });
  return made;
}

export const pathOf = (uri: string): string => fileURLToPath(uri.replace(DOCUMENTS, 'file://'));

export const typeByName = (name: string): string | undefined => TYPES[path.extname(name).toLowerCase()];

export const files: Files = {
  cacheDirectory: () => `${pathToFileURL(folder('cache')).href}/`,
  async info(uri, { md5 = false } = {}) {
    const found = await Promise.resolve(uri)
      .then((address) => stat(pathOf(address)))
      .catch(() => null);
    if (!found?.isFile()) return { exists: found !== null, isDirectory: found !== null, size: 0 };
    const info = { exists: true, isDirectory: false, size: found.size, mimeType: typeByName(uri) };
    return md5 ? { ...info, md5: await md5Of(pathOf(uri)) } : info;
  },
  readBytes: async (uri) => new Uint8Array(await readFile(pathOf(uri))),
  writeText: async (uri, text) => writeFile(pathOf(uri), text),
  writeBytes: async (uri, bytes) => writeFile(pathOf(uri), bytes),
  list: async (uri) => readdir(pathOf(uri)),
  remove: async (uri) => rm(pathOf(uri), { recursive: true, force: true }),
  displayUri: async (uri) => uri,
};

async function md5Of(file: string): Promise<string> {
  const hash = createHash('md5');
  const buffer = Buffer.alloc(1 << 20);
  const handle = await open(file);
  try {
    for (;;) {
      const { bytesRead } = await handle.read(buffer);
      if (bytesRead === 0) return hash.digest('hex');
      hash.update(buffer.subarray(0, bytesRead));
    }
  } finally {
    await handle.close();
  }
}

/** Puts a file on the phone and answers its address: a copy in the cache, or a document in its own place. */
export function addFile(name: string, content: string | Uint8Array, place: 'cache' | 'documents' = 'cache') {
  const file = path.join(folder(place, randomUUID()), name.replaceAll('/', '_'));
  writeFileSync(file, content);
  const { href } = pathToFileURL(file);
  return place === 'cache' ? href : href.replace('file://', DOCUMENTS);
}

/** The names of the pickers' copies that are still on the phone. */
export const copiesLeft = (): string[] =>
  readdirSync(folder('cache'), { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map(({ name }) => name);

export const removeAllFiles = (): void => rmSync(root(), { recursive: true, force: true });
