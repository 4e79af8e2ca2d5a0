import { requestPermissionsAsync, saveToLibraryAsync } from 'expo-media-library/legacy';

import { files } from './files';
import type { PhotoAlbum } from './ports';

export const photoAlbum: PhotoAlbum = {
  isAvailable: () => true,
  async savePng({ name, bytes }) {
    // Only for adding pictures. From Android 13 on, that takes no permission and nobody is asked.
    const { granted } = await requestPermissionsAsync(true);
    if (!granted) return false;
    const uri = `${files.cacheDirectory()}${name}`;
    try {
      await files.writeBytes(uri, bytes);
      await saveToLibraryAsync(uri);
      return true;
    } finally {
      await files.remove(uri).catch(() => {});
    }
  },
};
