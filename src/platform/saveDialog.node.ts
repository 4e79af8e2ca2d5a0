import { phoneLog } from './newPhone.node';
import type { SaveDialog } from './ports';
import { createVisits } from './sheetVisits.node';

const visits = createVisits<'save' | 'cancel' | 'disk full'>('save dialog');

/** How the next save dialog that opens ends. */
export const willSave = visits.plan;

/** What has been saved, oldest first. */
export const savedFiles = phoneLog<{ name: string; mimeType: string; bytes: Buffer }>();

export const saveDialog: SaveDialog = {
  isAvailable: () => true,
  async choose(file) {
    const choice = await visits.next();
    if (choice === 'cancel') return null;
    return async (content) => {
      if (choice === 'disk full') throw new Error('No space is left on the device.');
      const bytes = Array.isArray(content) ? Buffer.from(content.join('')) : Buffer.from(content);
      savedFiles.push({ ...file, bytes });
    };
  },
};
