import type { BrowserContext, Page } from 'playwright-core';

import { launchBrowser, PHONE } from '../journeys/browser';
import { storeBeforeStart } from '../journeys/storedValues';
import { phoneFlags } from '../sandbox/browser';
import { exportedApp } from '../sandbox/pages';
import { createSandbox } from '../sandbox/sandbox';
import { serve } from '../sandbox/server';
import { keptExport } from './keptExport';

/** The app as a release would be, for scripts: each phone has its own storage, the sandbox is shared. */
export async function openBrowserPhones(exported?: string) {
  const sandbox = createSandbox();
  const server = await serve(sandbox, exportedApp(exported ?? (await keptExport('web'))));
  const browser = await launchBrowser(phoneFlags(server));
  return {
    sandbox,
    /** A phone that holds these values and a page to start the app in. */
    async open(
      values: Record<string, string>,
      deviceScaleFactor = 2,
    ): Promise<{ context: BrowserContext; page: Page }> {
      const context = await browser.newContext({ ...PHONE, deviceScaleFactor });
      const page = await context.newPage();
      await storeBeforeStart(page, values);
      return { context, page };
    },
    async close(): Promise<void> {
      await browser.close();
      await server.close();
    },
  };
}
