import { createListeners } from './listeners';
import { onNewPhone, phoneLog } from './newPhone.node';
import type { Links } from './ports';

let opens = (_url: string) => true;
const incoming = createListeners<string>();

/** Every address that another app has taken, oldest first. */
export const openedUrls = phoneLog<string>();

export const links: Links = {
  launchUrl: async () => null,
  onUrl: incoming.add,
  canOpen: async (url) => opens(url),
  async open(url) {
    if (!opens(url)) throw new Error('No app opens this address.');
    openedUrls.push(url);
  },
  async openAppSettings() {
    openedUrls.push('app-settings:');
  },
};

export const receiveUrl = incoming.emit;

/** Which addresses the phone has an app for; all of them at first. */
export const setCanOpen = (answer: (url: string) => boolean) => void (opens = answer);

onNewPhone(() => setCanOpen(() => true));
