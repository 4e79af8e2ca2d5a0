import { blobAt } from './fileStore.web';
import type { SharedContent, ShareSheet } from './ports';

export const shareSheet: ShareSheet = {
  async share(content) {
    const data = await dataOf(content);
    // Some browsers have no sheet at all, and none takes every kind of file.
    if (!navigator.canShare?.(data)) throw new Error("This browser can't share that.");
    try {
      await navigator.share(data);
      return 'shared';
    } catch (error) {
      if (error instanceof DOMException && error.name === 'AbortError') return 'dismissed';
      throw error;
    }
  },
};

async function dataOf(content: SharedContent): Promise<ShareData> {
  if (!('fileUri' in content)) return { title: content.title, text: content.message, url: content.url };
  const name = decodeURIComponent(content.fileUri.replace(/.*\//, ''));
  const file = new File([await blobAt(content.fileUri)], name, { type: content.mimeType });
  return { title: content.title, files: [file] };
}
