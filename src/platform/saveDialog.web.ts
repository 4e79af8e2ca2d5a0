import { dialogs } from './dialogs';
import type { SaveDialog } from './ports';

declare global {
  interface Window {
    showSaveFilePicker?: (options: { suggestedName: string }) => Promise<FileSystemFileHandle>;
  }
}

export const saveDialog: SaveDialog = {
  // A download link would work in every browser, but can't tell whether the file was saved.
  isAvailable: () => typeof window.showSaveFilePicker === 'function',
  async choose({ name }) {
    if (!window.showSaveFilePicker) throw new Error('This browser has no save dialog.');
    if (!(await hasFreshPress(name))) return null;
    const file = await window.showSaveFilePicker({ suggestedName: name }).catch((error: unknown) => {
      if (error instanceof DOMException && error.name === 'AbortError') return null;
      throw error;
    });
    if (!file) return null;
    return async (content) => {
      const stream = await file.createWritable();
      for (const piece of Array.isArray(content) ? content : [content]) await stream.write(piece);
      await stream.close();
    };
  },
};

/** A browser opens its dialog only within seconds of a press, and preparing a file can take longer. */
async function hasFreshPress(name: string): Promise<boolean> {
  if (navigator.userActivation.isActive) return true;
  const buttons = [{ text: '取消', style: 'cancel' }, { text: '选择保存位置' }] as const;
  return (await dialogs.show({ title: '文件已准备好', message: name, dismissible: true, buttons })) === 1;
}
