import { Directory } from 'expo-file-system';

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
      const file = folder.createFile(name, mimeType);
      try {
        file.write(content);
      } catch (error) {
        // Half a file would pass for a whole one.
        file.delete();
        throw error;
      }
    };
  },
};
