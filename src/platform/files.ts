import { Directory, File, Paths } from 'expo-file-system';
import { deleteAsync, getInfoAsync } from 'expo-file-system/legacy';

import type { Files } from './ports';
import { withScreenOn } from './screenOn';

export const files: Files = {
  cacheDirectory: () => Paths.cache.uri.replace(/\/?$/, '/'),
  async info(uri, { md5 = false } = {}) {
    const file = new File(uri);
    if (!file.exists) {
      const isDirectory = uri.startsWith('file:') && new Directory(uri).exists;
      return { exists: isDirectory, isDirectory, size: 0 };
    }
    const info = { exists: true, isDirectory: false, size: file.size, mimeType: file.type || undefined };
    if (!md5) return info;
    // The file's own `md5` would keep the app frozen for as long as it reads.
    const digested = await withScreenOn(() => getInfoAsync(uri, { md5 }));
    return digested.exists ? { ...info, md5: digested.md5 } : { exists: false, isDirectory: false, size: 0 };
  },
  readBytes: async (uri) => new File(uri).bytes(),
  writeText: async (uri, text) => new File(uri).write(text),
  async writeBytes(uri, bytes) {
    const file = new File(uri);
    file.write(bytes);
    // On a full disk it keeps what fits, and says nothing.
    if (file.size !== bytes.length) throw new Error('The disk is full.');
  },
  list: async (uri) => new Directory(uri).list().map(({ name }) => name),
  remove: (uri) => deleteAsync(uri, { idempotent: true }),
  displayUri: async (uri) => uri,
};
