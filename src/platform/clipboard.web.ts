import type { Clipboard } from './ports';

export const clipboard: Clipboard = {
  write: async (text) => navigator.clipboard.writeText(text),
};
