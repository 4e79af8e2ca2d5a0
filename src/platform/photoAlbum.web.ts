import type { PhotoAlbum } from './ports';
import { saveDialog } from './saveDialog';

/** A browser has no album, so the member chooses a place. */
export const photoAlbum: PhotoAlbum = {
  isAvailable: () => saveDialog.isAvailable(),
  async savePng({ name, bytes }) {
    const write = await saveDialog.choose({ name, mimeType: 'image/png' });
    await write?.(bytes);
    return write !== null;
  },
};
