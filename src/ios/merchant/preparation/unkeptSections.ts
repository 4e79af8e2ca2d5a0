import { createContext } from 'react';

/**
 * What was typed in the four section panels and isn't kept on the phone, as JSON by section. The panels go away
 * with every reload of the page, so the page provides this map and outlives them. It holds only drafts that differ
 * from what is kept, and the page clears it when the owner's access is gone.
 */
export const UnkeptSections = createContext<Map<string, string> | null>(null);
