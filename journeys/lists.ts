import type { Page } from 'playwright-core';

import { launchBrowser } from './browser';
import { bundlePage } from './bundle';

export type ListKind = 'virtualized' | 'plain';

/** Long pages in a browser of their own, without a server. */
export async function openLists() {
  const html = `<!doctype html><meta charset="utf-8">
    <style>html, body, #root { height: 100%; margin: 0 } #root { display: flex }</style>
    <div id="root"></div><script>${await bundlePage('listsPage.tsx')}</script>`;
  const browser = await launchBrowser([]);
  return {
    async open(kind: ListKind, rows: number, prepare?: (page: Page) => Promise<void>): Promise<Page> {
      const page = await browser.newPage({ viewport: { width: 390, height: 844 } });
      await page.route('https://lists.example/**', (route) =>
        route.fulfill({ contentType: 'text/html', body: html }),
      );
      await prepare?.(page);
      await page.goto(`https://lists.example/#${kind}-${rows}`);
      await page.getByText('第 1 条', { exact: true }).waitFor();
      return page;
    },
    close: () => browser.close(),
  };
}
