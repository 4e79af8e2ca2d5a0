import type { Browser, BrowserContext, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';

import { phoneFlags } from '../sandbox/browser';
import { serve } from '../sandbox/server';
import { PRODUCTION_WEB_ORIGIN } from '../src/core/settings';
import {
  describeFiles,
  describePickers,
  describeSharing,
  describeUploads,
} from '../src/platform/testing/fileContracts';
import {
  answerContract,
  describeAppLifecycle,
  describeBackButton,
  describeDeviceCrypto,
  describeHttp,
  describeLinks,
  describeLook,
  describeSecureStore,
  describeSignals,
  type Run,
} from '../src/platform/testing/portContracts';
import { samplePicture } from '../src/platform/testing/samplePicture';
import { launchBrowser, PHONE } from './browser';
import { bundledApp } from './bundle';
import { createSheets } from './sheets';

let server: Awaited<ReturnType<typeof serve>>;
let browser: Browser;
let context: BrowserContext | undefined;
let receive = answerContract;

beforeAll(async () => {
  const pages = await bundledApp('portsPage.ts');
  server = await serve({ handle: (request) => receive(request), knows: () => false }, pages);
  browser = await launchBrowser(phoneFlags(server));
});

afterAll(async () => {
  await browser?.close();
  await server?.close();
});

async function open(): Promise<{ page: Page; run: Run }> {
  await context?.close();
  receive = answerContract;
  context = await browser.newContext({ permissions: PHONE.permissions });
  const page = await context.newPage();
  await page.goto(PRODUCTION_WEB_ORIGIN);
  const run: Run = async (scene, given) => {
    const phone = await page.evaluateHandle(() => window.phone);
    return phone.evaluate(scene as never, given) as never;
  };
  return { page, run };
}

describeSecureStore('in a browser', async () => {
  const { page, run } = await open();
  return {
    run,
    async restart() {
      await page.reload();
    },
    // Changes one byte of what lies in the browser's database.
    spoil: (key) =>
      page.evaluate(
        (name) =>
          new Promise<void>((resolve) => {
            indexedDB.open('zentrova').onsuccess = (event) => {
              const database = (event.target as IDBOpenDBRequest).result;
              const values = database.transaction('values', 'readwrite').objectStore('values');
              const found = values.get(name);
              found.onsuccess = () => {
                new Uint8Array(found.result.data)[0]! ^= 1;
                values.put(found.result, name).onsuccess = () => resolve();
                database.close();
              };
            };
          }),
        key,
      ),
  };
});

describeHttp('in a browser', open);

describeFiles('in a browser', async () => {
  const { page, run } = await open();
  return { run, restart: () => page.reload() };
});

describePickers('in a browser', async () => {
  const { page, run } = await open();
  const { willPick } = createSheets(() => page);
  return { run, willPickFiles: willPick, willPickPictures: willPick };
});

test('a picked picture is cropped around its middle, and can be shown after a restart', async () => {
  const { page, run } = await open();
  createSheets(() => page).willPick([samplePicture('wide.webp', 300, 100)]);
  const picked = await run(({ imagePicker }) =>
    imagePicker.pick({ multiple: false, quality: 0.85, cropAspect: [1, 1] }),
  );
  expect(picked).toMatchObject([{ fileName: 'wide.jpg', mimeType: 'image/jpeg' }]);
  await page.reload();
  const corners = await run(async ({ files }, uri) => {
    const image = new Image();
    image.src = await files.displayUri(uri);
    await image.decode();
    const canvas = new OffscreenCanvas(100, 100).getContext('2d')!;
    canvas.drawImage(image, 0, 0);
    return [0, 99].map((at) => Array.from(canvas.getImageData(at, at, 1, 1).data, (part) => part > 127));
  }, picked![0]!.uri);
  const green = [false, true, false, true];
  expect(corners).toEqual([green, green]);
});

describeUploads('in a browser', async () => ({
  ...(await open()),
  receiveBy: (handler) => void (receive = handler),
}));

describeSharing('in a browser', async () => {
  const { page, run } = await open();
  const { willShare, sharedTexts, copiedText } = createSheets(() => page);
  return {
    run,
    willShare,
    shared: sharedTexts,
    copied: copiedText,
    async forbidCopying() {
      await page.context().clearPermissions();
      await page.context().grantPermissions([]);
    },
  };
});

describeDeviceCrypto('in a browser', open);

describeAppLifecycle('in a browser', async () => {
  const { page, run } = await open();
  return { run, setAppState: (state) => page.evaluate((next) => window.device?.setAppState(next), state) };
});

describeBackButton("by the browser's own back", async () => {
  const { page, run } = await open();
  return {
    run,
    async pressBack() {
      await page.goBack();
      return Promise.race([
        page.waitForURL('**/sandbox/home').then(() => false),
        page.waitForFunction(() => history.state === 'spare').then(() => true),
      ]);
    },
  };
});

describeLinks('in a browser', async () => {
  const { page, run } = await open();
  const popup = page.waitForEvent('popup');
  return {
    run,
    receiveUrl: (url) => page.evaluate((incoming) => window.device?.openLink(incoming), url),
    async opened() {
      const opened = await popup;
      await opened.waitForURL(/^https:/);
      return [opened.url()];
    },
  };
});

describeLook('in a browser', async () => {
  const { page, run } = await open();
  return {
    run,
    setSystemColourScheme: (colorScheme) => page.emulateMedia({ colorScheme }),
    setReduceMotion: (on) => page.emulateMedia({ reducedMotion: on ? 'reduce' : 'no-preference' }),
    announced: async () => (await page.locator('[aria-live=polite]').textContent()) ?? undefined,
  };
});

describeSignals('in a browser', async () => {
  const { page, run } = await open();
  return {
    run,
    emitNativeEvent: (event, payload) =>
      page.evaluate(([name, value]) => window.device?.emitNativeEvent(name, value), [
        event,
        payload,
      ] as const),
    tapNotification: (data) => page.evaluate((tap) => window.device?.tapNotification(tap), data),
  };
});
