import { randomUUID } from 'node:crypto';

import { expect, onTestFinished, test } from 'vitest';

import { phoneFlags } from '../sandbox/browser';
import { createSandbox } from '../sandbox/sandbox';
import { serve } from '../sandbox/server';
import { originalKey } from '../src/activities/retention/registrationScope';
import { PRODUCTION_API_BASE, PRODUCTION_WEB_ORIGIN } from '../src/core/settings';
import { launchBrowser } from './browser';
import { bundledApp } from './bundle';

test('of two windows that store a request under one key, one wins, and its text outlives both', async () => {
  const server = await serve(createSandbox(), await bundledApp('originalsPage.ts'));
  const browser = await launchBrowser(phoneFlags(server));
  onTestFinished(async () => {
    await browser.close();
    await server.close();
  });
  const context = await browser.newContext();
  async function openWindow() {
    const page = await context.newPage();
    await page.goto(PRODUCTION_WEB_ORIGIN);
    return page;
  }

  const owner = { apiBaseUrl: PRODUCTION_API_BASE, environment: 'production', accountId: randomUUID() };
  const keys = Array.from({ length: 30 }, () =>
    originalKey({ ...owner, communityId: randomUUID(), activityId: randomUUID() }),
  );
  const windows = { 林晓: await openWindow(), 陈默: await openWindow() };
  const [first, second] = await Promise.all(
    Object.entries(windows).map(([text, page]) =>
      page.evaluate(
        (given) =>
          Promise.all(
            given.keys.map((key) =>
              window.originals.commitIfUnchangedDurably(key, null, given.text).catch(String),
            ),
          ),
        { keys, text },
      ),
    ),
  );
  expect(second).toEqual(first?.map((hasWon) => !hasWon));

  for (const page of Object.values(windows)) await page.close();
  const later = await openWindow();
  const texts = await later.evaluate(
    (all) => Promise.all(all.map((key) => window.originals.read(key))),
    keys,
  );
  expect(texts).toEqual(first?.map((hasWon) => (hasWon ? '林晓' : '陈默')));
});
