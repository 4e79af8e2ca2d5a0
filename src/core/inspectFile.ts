import { files } from '../platform/files';

/** The size and MD5 of a file as it is now, or null when there is no file that can be read. */
export async function inspectFile(uri: string): Promise<{ byteSize: number; fingerprint: string } | null> {
  const info = await files.info(uri, { md5: true }).catch(() => null);
  return info?.exists && !info.isDirectory && info.md5
    ? { byteSize: info.size, fingerprint: info.md5 }
    : null;
}
