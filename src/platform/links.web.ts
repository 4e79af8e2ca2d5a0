import { createListeners } from './listeners';
import type { Links } from './ports';

const incoming = createListeners<string>();
const isWebAddress = (url: string) => /^https?:/i.test(url);

export const links: Links = {
  launchUrl: async () => window.location.href,
  onUrl: incoming.add,
  canOpen: async (url) => isWebAddress(url),
  async open(url) {
    // Opened empty first: with an address and "noopener" a blocked window looks like an open one.
    const opened = isWebAddress(url) ? window.open('about:blank', '_blank') : null;
    if (!opened) throw new Error('No app opens this address.');
    opened.opener = null;
    opened.location.href = url;
  },
  async openAppSettings() {
    throw new Error('A browser has no settings for this app.');
  },
};

/** Another app has handed over an address. */
export const receiveUrl = incoming.emit;
