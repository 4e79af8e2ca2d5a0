/*
 * Opens the document picker for a single file and reduces its answer to that file or undefined;
 * checking the file is left to the caller.
 */
import { whilePicking } from '../../core/currentness/whilePicking';
import { documentPicker } from '../../platform/documentPicker';
import type { PickedDocument } from '../../platform/ports';

/** One file of these types; nothing when the member cancels. */
export async function pickDocument(
  types: readonly string[],
  { copyToCache }: { copyToCache: boolean },
): Promise<PickedDocument | undefined> {
  const pick = await whilePicking(() => documentPicker.pick({ types, multiple: false, copyToCache }));
  return pick.canceled ? undefined : pick.files[0];
}
