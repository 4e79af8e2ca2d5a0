import { documentPicker } from '../../platform/documentPicker';
import type { PickedDocument } from '../../platform/ports';

export const MAX_MERCHANT_FILE_BYTES = 20 * 1024 * 1024;

export const isInPlace = (uri: string): boolean => /^(?:file|content):\/\//.test(uri);

/** One document where it lies: identity papers and invoices are never copied into the app's cache. */
export async function pickInPlace(types: readonly string[]): Promise<PickedDocument | null> {
  const pick = await documentPicker.pick({ types, multiple: false, copyToCache: false });
  return pick.canceled ? null : (pick.files[0] ?? null);
}
