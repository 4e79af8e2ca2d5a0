import { files } from '../platform/files';
import { parseUrl } from './url';

// A picker copies into the cache what it hands over, and nothing else ever removes that.

function isInCache(uri: string): boolean {
  const cache = parseUrl(files.cacheDirectory() ?? '');
  const url = parseUrl(uri);
  if (!cache || url?.protocol !== 'file:' || url.host !== cache.host || url.search || url.hash) return false;
  return url.pathname.startsWith(cache.pathname) && !/%2e|%2f|%5c|\/$/i.test(url.pathname);
}

/** Deletes the picker's copy, and never a file outside the cache. */
export async function discardCopy(uri: string): Promise<void> {
  try {
    if (isInCache(uri)) await files.remove(uri);
  } catch {
    // The system empties the cache sooner or later.
  }
}

/** Does the one thing that the copy was made for. However that ends, the copy goes. */
export async function spendCopy<T>({ uri }: { uri: string }, work: () => Promise<T>): Promise<T> {
  try {
    return await work();
  } finally {
    await discardCopy(uri);
  }
}

/** A picked file that the check refuses takes its copy along. */
export async function acceptCopy<T>({ uri }: { uri: string }, check: () => Promise<T>): Promise<T> {
  try {
    return await check();
  } catch (refusal) {
    await discardCopy(uri);
    throw refusal;
  }
}
