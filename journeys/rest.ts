import type { Locator, Page, Request } from 'playwright-core';

import { bundlePage } from './bundle';

/** A request that is open for longer is a video, or one whose reply a test holds back. */
const SLOWEST_REPLY_MS = 2000;
/** Some pages never rest, such as one that plays a video. */
const LONGEST_WAIT_MS = 5000;

/** The pages that are watched, and when each of their open requests began. */
const watched = new WeakMap<Page, Map<Request, number>>();

/** Before the page loads the app. From then on `rest` knows its work, and presses and typing wait for that. */
export async function watch(page: Page): Promise<void> {
  if (watched.has(page)) return;
  const open = new Map<Request, number>();
  watched.set(page, open);
  page.on('request', (request) => open.set(request, Date.now()));
  page.on('requestfinished', (request) => open.delete(request));
  page.on('requestfailed', (request) => open.delete(request));
  await page.addInitScript(await bundlePage('restPage.ts'));
  makePatient(Object.getPrototypeOf(page.locator('body')));
}

/** Until the app has its replies, has used its storage, has drawn the result, and nothing scrolls or slides. */
export async function rest(page: Page): Promise<void> {
  const open = watched.get(page);
  if (!open) return;
  const isLoading = () => [...open.values()].some((since) => Date.now() - since < SLOWEST_REPLY_MS);
  for (const end = Date.now() + LONGEST_WAIT_MS; Date.now() < end && !page.isClosed();) {
    const wasLoading = isLoading();
    // A page that goes to another address meanwhile can't answer.
    const wasAtRest = await page.evaluate(() => window.wasAtRest?.() ?? true).catch(() => false);
    if (wasAtRest && !wasLoading && !isLoading()) return;
  }
  if (!page.isClosed()) console.warn(new Error("The phone didn't come to rest."));
}

/** Once it's there, in sight and at rest. Coming into sight may itself draw or load more rows. */
async function approach(target: Locator): Promise<void> {
  await rest(target.page());
  if (!(await target.isVisible())) await target.waitFor();
  const hasScrolled = await target.evaluate((element) => {
    const { y } = element.getBoundingClientRect();
    element.scrollIntoViewIfNeeded();
    return element.getBoundingClientRect().y !== y;
  });
  if (hasScrolled) await rest(target.page());
}

const patient = new WeakSet<Locator>();

/**
 * Playwright acts the moment that it can, and a press is lost when a late reply moves or disables its button just
 * then. It has no hook for this, so the methods that all locators share are wrapped.
 */
function makePatient(locators: Locator): void {
  if (patient.has(locators)) return;
  patient.add(locators);
  for (const name of ['click', 'dblclick', 'fill'] as const) {
    locators[name] = new Proxy(locators[name], {
      async apply(act, target: Locator, values) {
        if (watched.has(target.page())) await approach(target);
        return Reflect.apply(act, target, values);
      },
    }) as never;
  }
  // Whatever a test then counts or changes on the server, no request of the page is still on its way.
  locators.waitFor = new Proxy(locators.waitFor, {
    async apply(wait, target: Locator, values) {
      await Reflect.apply(wait, target, values);
      await rest(target.page());
    },
  });
}

declare global {
  interface Element {
    /** Chromium's own. */
    scrollIntoViewIfNeeded(): void;
  }
}
