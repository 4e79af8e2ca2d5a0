import path from 'node:path';

import type { Browser, BrowserContext, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, inject } from 'vitest';

import { phoneFlags } from '../sandbox/browser';
import { exportedApp } from '../sandbox/pages';
import { createSandbox, type Sandbox } from '../sandbox/sandbox';
import { serve } from '../sandbox/server';
import type { Account } from '../sandbox/world/accounts';
import { PRODUCTION_WEB_ORIGIN } from '../src/core/settings';
import { launchBrowser } from './browser';
import { bundlePage } from './bundle';

export interface Phone {
  /** What the phone shows now; `restart` gives another one. */
  readonly page: Page;
  readonly sandbox: Sandbox;
  /** Kills the app in the middle of whatever it does, and starts it again on its stored data. */
  restart(): Promise<void>;
  /** Starts the app anew with a member signed in, past the sign-in screen. */
  signIn(account?: Account): Promise<void>;
  /** A picture in `.sandbox/`; answers its path. */
  screenshot(name: string): Promise<string>;
}

/**
 * Called once at the top of a test file: a phone of its own with the app started, on a world of its own, for
 * all the tests of the file. A test fails when the app threw an error that nobody caught.
 */
export function startPhone(): Phone {
  const sandbox = createSandbox();
  const errors: Error[] = [];
  let server: Awaited<ReturnType<typeof serve>>;
  let browser: Browser;
  let context: BrowserContext;
  let page: Page;

  async function open() {
    page = await context.newPage();
    page.on('pageerror', (error) => errors.push(error));
    await page.goto(PRODUCTION_WEB_ORIGIN);
  }

  const phone: Phone = {
    get page() {
      return page;
    },
    sandbox,
    restart: async () => {
      await page.close();
      await open();
    },
    signIn: async (account = sandbox.world.accounts.lin) => {
      await page.addScriptTag({ content: await bundlePage('signInPage.ts') });
      const token = sandbox.world.sessions.open(account);
      await page.evaluate((opened) => window.saveAccessToken(opened), token);
      await phone.restart();
    },
    screenshot: async (name) => {
      const file = path.resolve(import.meta.dirname, '../.sandbox', `${name}.png`);
      await page.screenshot({ path: file });
      return file;
    },
  };

  beforeAll(async () => {
    server = await serve(sandbox, exportedApp(inject('app')));
    browser = await launchBrowser(phoneFlags(server));
    context = await browser.newContext({
      viewport: { width: 390, height: 844 },
      locale: 'zh-CN',
      timezoneId: 'Asia/Shanghai',
    });
    context.setDefaultTimeout(20_000);
    await open();
  });

  afterEach(async ({ task }) => {
    if (task.result?.state === 'fail') {
      console.log(`The phone at the end of '${task.name}':`, await phone.screenshot(`failed-${task.id}`));
    }
    expect(errors.splice(0)).toEqual([]);
  });

  afterAll(async () => {
    await browser?.close();
    await server?.close();
  });
  return phone;
}
