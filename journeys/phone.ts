import path from 'node:path';

import type { Browser, BrowserContext, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, inject } from 'vitest';

import { phoneFlags } from '../sandbox/browser';
import { exportedApp } from '../sandbox/pages';
import { createSandbox, type Sandbox } from '../sandbox/sandbox';
import { serve } from '../sandbox/server';
import type { Account } from '../sandbox/world/accounts';
import { DAY_MS } from '../sandbox/world/time';
import { slowProcessor } from '../scripts/pageTimes';
import { PRODUCTION_WEB_ORIGIN } from '../src/core/settings';
import { launchBrowser, PHONE } from './browser';
import { createHands } from './hands';
import { rest, watch } from './rest';
import { isShaky, withDelays } from './shaky';
import { storeBeforeStart, storedSession, storeValues } from './storedValues';

export interface Phone extends ReturnType<typeof createHands> {
  /** What the phone shows now; `restart` gives another one. */
  readonly page: Page;
  readonly sandbox: Sandbox;
  /** Kills the app, also while it waits for a held reply, and starts it again on its data: at 'posts/…' or '#diamonds'. */
  restart(address?: string): Promise<void>;
  /** Starts the app anew with a member signed in, past the sign-in screen. */
  signIn(account?: Account): Promise<void>;
  /** Another phone in its place, which holds only these values and hasn't started the app. */
  wipe(values: Record<string, string>): Promise<void>;
  /** Puts the sandbox's clock forward. The phone's stays. */
  letDaysPass(days: number): void;
  /** A picture in `.sandbox/`; answers its path. */
  screenshot(name: string): Promise<string>;
}

/**
 * Called once at the top of a test file: a phone of its own with the app started, on a world of its own, for
 * all the tests of the file. A test fails when the app threw an error that nobody caught.
 */
export function startPhone(browserFlags: string[] = []): Phone {
  let ahead = 0;
  const sandbox = createSandbox({ now: () => Date.now() + ahead });
  const errors: Error[] = [];
  let server: Awaited<ReturnType<typeof serve>>;
  let browser: Browser;
  let context: BrowserContext;
  let page: Page;

  async function newContext() {
    context = await browser.newContext(PHONE);
    context.setDefaultTimeout(20_000);
  }

  async function newPage() {
    page = await context.newPage();
    page.on('pageerror', (error) => errors.push(error));
    await watch(page);
    if (isShaky) await slowProcessor(page, 2);
  }

  async function open(address = '') {
    await newPage();
    await page.goto(`${PRODUCTION_WEB_ORIGIN}/${address}`);
  }

  const phone: Phone = {
    ...createHands(() => page),
    get page() {
      return page;
    },
    sandbox,
    restart: async (address) => {
      await rest(page);
      await page.close();
      await open(address);
    },
    signIn: async (account = sandbox.world.accounts.lin) => {
      await storeValues(page, storedSession(sandbox.world.sessions.open(account)));
      await phone.restart();
      await phone.tab('广场').waitFor();
    },
    wipe: async (values) => {
      await context.close();
      await newContext();
      await newPage();
      await storeBeforeStart(page, values);
    },
    letDaysPass: (days) => {
      ahead += days * DAY_MS;
    },
    screenshot: async (name) => {
      const file = path.resolve(import.meta.dirname, '../.sandbox', `${name}.png`);
      await page.screenshot({ path: file });
      return file;
    },
  };

  beforeAll(async () => {
    server = await serve(isShaky ? withDelays(sandbox) : sandbox, exportedApp(inject('app')));
    browser = await launchBrowser([...phoneFlags(server), ...browserFlags]);
    await newContext();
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
