import type { Page } from 'playwright-core';

import { bundlePage } from './bundle';

/** Writes into the phone's storage, from a page under the app's address. The app finds it at its next start. */
export async function storeValues(page: Page, values: Record<string, string>): Promise<void> {
  await page.addScriptTag({ content: await bundlePage('storedValuesPage.ts') });
  await page.evaluate((entries) => window.storeValues(entries), values);
}

export const storedSession = (token: string) => ({ zentrova_access_token: token });
