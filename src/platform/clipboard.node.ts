import { onNewPhone, phoneLog } from './newPhone.node';
import type { Clipboard } from './ports';

let allowed = true;

/** Every text that was put on the clipboard, oldest first. */
export const copiedTexts = phoneLog<string>();

export const clipboard: Clipboard = {
  async write(text) {
    if (!allowed) throw new Error('The clipboard refused the text.');
    copiedTexts.push(text);
  },
};

/** Whether the clipboard takes a text; yes at first. */
export const setClipboardAllowed = (takes: boolean): void => void (allowed = takes);

onNewPhone(() => setClipboardAllowed(true));
