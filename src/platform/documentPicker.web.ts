import { chooseFiles } from './fileDialog.web';
import { addBlob } from './fileStore.web';
import type { DocumentPicker } from './ports';

export const documentPicker: DocumentPicker = {
  async pick({ types, multiple, copyToCache }) {
    const chosen = await chooseFiles(types, multiple);
    if (!chosen) return { canceled: true };
    const files = chosen.map(async (file) => ({
      uri: await addBlob(file.name, file, copyToCache ? 'cache' : 'documents'),
      name: file.name,
      mimeType: file.type || undefined,
      size: file.size,
    }));
    return { canceled: false, files: await Promise.all(files) };
  },
};
