import { getDocumentAsync } from 'expo-document-picker';

import type { DocumentPicker } from './ports';

export const documentPicker: DocumentPicker = {
  async pick({ types, multiple, copyToCache }) {
    // Android's picker refuses an empty filter.
    const type = types.length > 0 ? [...types] : '*/*';
    const result = await getDocumentAsync({ type, multiple, copyToCacheDirectory: copyToCache });
    if (result.canceled) return { canceled: true };
    // What the provider doesn't tell comes as null, whatever the package's types say.
    const files = result.assets.map(({ uri, name, mimeType, size }) => ({
      uri,
      name,
      mimeType: mimeType ?? undefined,
      size: size ?? undefined,
    }));
    return { canceled: false, files };
  },
};
