import type { Page } from 'playwright-core';

import type { ChosenFile } from '../src/platform/documentPicker.node';
import { typeByName } from '../src/platform/files.node';

declare global {
  interface Window {
    showSaveFilePicker?: (options: { suggestedName: string }) => Promise<FileSystemFileHandle>;
    /** The message of each share sheet so far, or the text of its file. */
    sharedTexts?: (string | undefined)[];
  }
}

/** What a member does in the system's own sheets. Say it before the press that opens one. */
export function createSheets(page: () => Page) {
  return {
    /** For the next document or image picker. */
    willPick(files: readonly Pick<ChosenFile, 'name' | 'content'>[] | 'cancel'): void {
      page().once('filechooser', async (chooser) => {
        if (files === 'cancel') return chooser.element().dispatchEvent('cancel');
        await chooser.setFiles(
          files.map(({ name, content }) => ({
            name,
            mimeType: typeByName(name) ?? 'application/octet-stream',
            buffer: Buffer.from(content),
          })),
        );
      });
    },

    /** Chromium on Linux has no share sheet, so this gives the page one that ends as told. */
    willShare: (outcome: 'shared' | 'dismissed') =>
      page().evaluate((end) => {
        navigator.canShare = () => true;
        navigator.share = async ({ text, files } = {}) => {
          (window.sharedTexts ??= []).push((await files?.[0]?.text()) ?? text);
          if (end === 'dismissed') throw new DOMException('Share canceled', 'AbortError');
        };
      }, outcome),
    sharedTexts: () => page().evaluate(() => window.sharedTexts ?? []),

    /** Nobody can work a headless browser's save dialog, so this one chooses a file in the page's own storage. */
    willSave: (choice: 'save' | 'cancel' = 'save') =>
      page().evaluate((chosen) => {
        window.showSaveFilePicker = async ({ suggestedName }) => {
          if (chosen === 'cancel') throw new DOMException('The user aborted a request.', 'AbortError');
          return (await navigator.storage.getDirectory()).getFileHandle(suggestedName, { create: true });
        };
      }, choice),
    /** The saved file's text, with its byte order mark if it has one. */
    savedText: (name: string) =>
      page().evaluate(async (fileName) => {
        const file = await (await (await navigator.storage.getDirectory()).getFileHandle(fileName)).getFile();
        return new TextDecoder('utf-8', { ignoreBOM: true }).decode(await file.arrayBuffer());
      }, name),

    copiedText: () => page().evaluate(() => navigator.clipboard.readText()),
  };
}
