import type { BrowserContext, Page } from 'playwright-core';

import { launchBrowser } from '../journeys/browser';
import { bundlePage } from '../journeys/bundle';
import { exportApp } from '../journeys/setup';
import { phoneFlags } from '../sandbox/browser';
import { exportedApp } from '../sandbox/pages';
import { createSandbox } from '../sandbox/sandbox';
import { serve } from '../sandbox/server';
import { PRODUCTION_WEB_ORIGIN } from '../src/core/settings';

/** The app as a release would be, for scripts: each phone has its own storage, the sandbox is shared. */
export async function openBrowserPhones() {
  const sandbox = createSandbox();
  const server = await serve(sandbox, exportedApp(await exportApp()));
  const browser = await launchBrowser(phoneFlags(server));
  return {
    sandbox,
    /** A phone that holds these values and a page to start the app in. */
    async open(values: Record<string, string>): Promise<{ context: BrowserContext; page: Page }> {
      const context = await browser.newContext({
        viewport: { width: 390, height: 844 },
        deviceScaleFactor: 2,
        locale: 'zh-CN',
        timezoneId: 'Asia/Shanghai',
      });
      const page = await context.newPage();
      const blank = `${PRODUCTION_WEB_ORIGIN}/blank`;
      await page.route(blank, (route) =>
        route.fulfill({ contentType: 'text/html', body: '<!doctype html>' }),
      );
      await page.goto(blank);
      await page.addScriptTag({ content: await bundlePage('storedValuesPage.ts') });
      await page.evaluate((entries) => window.storeValues(entries), values);
      return { context, page };
    },
    async close(): Promise<void> {
      await browser.close();
      await server.close();
    },
  };
}
