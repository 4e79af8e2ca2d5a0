import type { Page } from 'playwright-core';

import { PRODUCTION_WEB_ORIGIN } from '../src/core/settings';
import { bundlePage } from './bundle';

/** Writes into the phone's storage, from a page under the app's address. The app finds it at its next start. */
export async function storeValues(page: Page, values: Record<string, string>): Promise<void> {
  await page.addScriptTag({ content: await bundlePage('storedValuesPage.ts') });
  await page.evaluate((entries) => window.storeValues(entries), values);
}

/** The same for a phone that hasn't started the app. */
export async function storeBeforeStart(page: Page, values: Record<string, string>): Promise<void> {
  const blank = `${PRODUCTION_WEB_ORIGIN}/blank`;
  await page.route(blank, (route) => route.fulfill({ contentType: 'text/html', body: '<!doctype html>' }), {
    times: 1,
  });
  await page.goto(blank);
  await storeValues(page, values);
}

export const storedSession = (token: string) => ({ zentrova_access_token: token });
