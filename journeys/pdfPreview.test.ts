import { expect, onTestFinished, test } from 'vitest';

import { phoneFlags } from '../sandbox/browser';
import { pdfOf } from '../sandbox/documents/pdf';
import { createSandbox } from '../sandbox/sandbox';
import { serve } from '../sandbox/server';
import { writePdfPage } from '../scripts/buildPdfPage';
import { PRODUCTION_WEB_ORIGIN } from '../src/core/settings';
import { launchBrowser } from './browser';
import { bundledApp } from './bundle';

test('a browser draws a PDF in a frame that runs none of its scripts, reaches nothing and goes with it', async () => {
  writePdfPage();
  const sandbox = createSandbox();
  const server = await serve(sandbox, await bundledApp('pdfPreviewPage.tsx'));
  const browser = await launchBrowser(phoneFlags(server));
  onTestFinished(() => browser.close().then(server.close));
  const page = await browser.newPage();
  const alerts: string[] = [];
  page.on('dialog', (dialog) => (alerts.push(dialog.message()), dialog.dismiss()));
  await page.goto(PRODUCTION_WEB_ORIGIN);
  expect(page.frames()).toHaveLength(1);

  const pdf = pdfOf(
    [['电子发票', '金额：¥99.00'], ['清单']],
    '/OpenAction << /S /JavaScript /JS (app.alert(1)) >>',
  );
  const { storage } = sandbox.world;
  // Blanks behind its end make the document cross to the frame in several pieces.
  storage.keep(
    { objectKey: 'a.pdf', mimeType: 'application/pdf' },
    Buffer.concat([pdf, Buffer.alloc(2e6, ' ')]),
  );
  const [pageCount, first, second] = await page.evaluate(async (url) => {
    const bytes = await window.preview.download(url, new AbortController().signal);
    const count = await window.preview.open('a', bytes, Date.now() + 60_000);
    return [count, await window.preview.page('a', 0), await window.preview.page('a', 1)];
  }, storage.link('a.pdf').url);
  expect(pageCount).toBe(2);
  expect(first).toMatchObject({ page: 0, width: 1536, height: 1025 });
  // The two pages differ in nothing but their text.
  expect(Object(first).image).not.toBe(Object(second).image);
  expect(alerts).toEqual([]);
  await expect(page.frames()[1]!.evaluate(() => fetch('/').then(({ ok }) => ok))).rejects.toThrow(
    'Failed to fetch',
  );

  await page.evaluate(() => window.preview.close('a'));
  await expect.poll(() => page.frames()).toHaveLength(1);
  const broken = page.evaluate(() =>
    window.preview.open('b', new TextEncoder().encode('%PDF-1'), Date.now() + 60_000).catch(String),
  );
  expect(await broken).toContain("can't be drawn");
});
