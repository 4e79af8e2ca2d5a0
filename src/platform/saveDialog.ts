import { Directory, type File } from 'expo-file-system';

import { encodeInPieces } from './encodeInPieces';
import type { SaveDialog } from './ports';

/** The member picks a folder. Android itself numbers a name that is taken there. */
export const saveDialog: SaveDialog = {
  isAvailable: () => true,
  async choose({ name, mimeType }) {
    const folder = await Directory.pickDirectoryAsync().catch((error: unknown) => {
      if (error instanceof Error && 'code' in error && error.code === 'ERR_PICKER_CANCELLED') return null;
      throw error;
    });
    if (!folder) return null;
    return async (content) => {
      const bytes = Array.isArray(content) ? await encodeInPieces(content) : content;
      const file = folder.createFile(name, mimeType);
      try {
        file.write(bytes);
        if (!Array.isArray(content)) await confirmBytes(file, content);
      } catch (error) {
        // Half a file would pass for a whole one.
        file.delete();
        throw error;
      }
    };
  },
};

/** A folder may belong to another app, which can take a write and keep less. */
async function confirmBytes(file: File, written: Uint8Array): Promise<void> {
  const kept = await file.bytes();
  const isSame = kept.length === written.length && kept.every((byte, at) => byte === written[at]);
  kept.fill(0);
  if (!isSame) throw new Error("The file doesn't hold what was written.");
}
