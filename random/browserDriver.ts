/*
 * Drives the exported web app in a real browser, with a sandbox answering its requests.
 * `startBrowserDriver` starts one server and one browser; each `open` switches the server to its
 * sandbox, and `hold` signs in, goes to the place and returns the handles of a walk. `tap` and
 * `type` find a control by its index in the page's `window.usable`. Page errors and failed screens
 * share one list until `takeErrors` empties it.
 */
import { setTimeout as pause } from 'node:timers/promises';

import type { BrowserContext, Page } from 'playwright-core';

import { launchBrowser, PHONE } from '../journeys/browser';
import { createHands } from '../journeys/hands';
import { rest, watch } from '../journeys/rest';
import { storeBeforeStart, storedSession } from '../journeys/storedValues';
import { phoneFlags } from '../sandbox/browser';
import { exportedApp } from '../sandbox/pages';
import { createSandbox, type Sandbox } from '../sandbox/sandbox';
import { serve } from '../sandbox/server';
import { addressOf, goToPlace } from '../scripts/goToPlace';
import { loadPlaces, type Place } from '../scripts/places';
import { loadStagePlaces, type StagePlace } from '../scripts/stagePlaces';
import { PRODUCTION_WEB_ORIGIN } from '../src/core/settings';
import type { AppError, Driver, Held } from './driver';
import { sightOfPage } from './sightOfPage';

const FAILED_SCREEN = /^这个页面暂时无法显示/;

/** One browser for all walks; each gets a phone of its own in it. */
export async function startBrowserDriver(app: string) {
  const [placesOf, stagePlacesOf] = await Promise.all([loadPlaces(), loadStagePlaces()]);
  // The handler reads this variable at each request, so `open` can swap the world under a running
  // server. One walk must therefore end before the next is opened.
  let current = createSandbox();
  const server = await serve(
    { handle: (request) => current.handle(request), knows: current.knows },
    exportedApp(app),
  );
  const browser = await launchBrowser(phoneFlags(server));
  const driver: Driver<Place | StagePlace> = {
    name: 'browser',
    // A name found in both tables goes to the stage place, which is spread last.
    placesOf: (world) => ({ ...placesOf(world), ...stagePlacesOf(world) }),
    async open(sandbox, place) {
      current = sandbox;
      const context = await browser.newContext(PHONE);
      // The caller gets no handle when `hold` fails, so nobody else could close the context.
      return hold(context, sandbox, place).catch(async (error: unknown) => {
        await context.close();
        throw error;
      });
    },
  };
  // The browser goes first, so no page is left asking a closed server.
  return { driver, stop: () => browser.close().then(server.close) };
}

async function hold(context: BrowserContext, { world }: Sandbox, place: Place | StagePlace): Promise<Held> {
  // The default replaces undefined but not null: with `as: null` no session is stored.
  const { as: account = world.accounts.lin } = place;
  const isStage = 'at' in place;
  const errors: AppError[] = [];
  context.setDefaultTimeout(60_000);

  async function newPage(): Promise<Page> {
    const made = await context.newPage();
    await watch(made);
    made.on('pageerror', (error) => errors.push({ text: error.stack ?? error.message, isCaught: false }));
    // The store's sheet is closed unanswered, and a link leads nowhere. The cashier has its orders.
    made.on('popup', (popup) => void (popup.url().includes('/cashier') || popup.close().catch(() => {})));
    return made;
  }
  // Answers a file picker as if the user had cancelled it. A failure is ignored, as the page may
  // be gone by then.
  const cancelPickers = () =>
    page.on(
      'filechooser',
      (chooser) =>
        void chooser
          .element()
          .dispatchEvent('cancel')
          .catch(() => {}),
    );

  let page = await newPage();
  // Takes a function, not the page, so that the hands follow `page` when a restart replaces it.
  const hands = createHands(() => page);
  // Must come before the app loads. The place's own values are spread last and win over the
  // session's.
  await storeBeforeStart(page, {
    ...(account && storedSession(world.sessions.open(account))),
    ...place.stored,
  });
  await goToPlace(page, place);
  cancelPickers();

  /** The app may close at any moment, and its page goes with it. */
  async function unlessClosed<Result>(work: () => Promise<Result>): Promise<Result | undefined> {
    try {
      return await work();
    } catch (error) {
      // Only errors that speak of a destroyed context or of navigation are swallowed; others still
      // end the walk.
      if (!/context was destroyed|navigat/.test(String(error))) throw error;
      return undefined;
    }
  }

  async function tap(control: number): Promise<void> {
    const box = await unlessClosed(() =>
      page.evaluate((index) => {
        const element = window.usable?.[index];
        // A control may have left the page since the last look; null then means no click.
        if (!element?.isConnected) return null;
        // The mouse clicks at viewport coordinates, so the element is brought into view before it
        // is measured. A left edge of 20 and a width of 100 give x = 70.
        element.scrollIntoView({ block: 'center', inline: 'center' });
        const { x, y, width, height } = element.getBoundingClientRect();
        return { x: x + width / 2, y: y + height / 2 };
      }, control),
    );
    if (box) await page.mouse.click(box.x, box.y);
  }

  async function look() {
    const sight = await unlessClosed(() => page.evaluate(sightOfPage, isStage));
    if (await unlessClosed(() => hands.text(FAILED_SCREEN).count()))
      errors.push({ text: 'A screen failed while it was drawn.', isCaught: true });
    // When the page went away during the look, the walk gets an empty sight instead of an error.
    return sight ?? { controls: [], hasWords: false, isCovered: false, isOut: false };
  }

  const setAppState = (state: 'background' | null) =>
    unlessClosed(() => page.evaluate((next) => window.device?.setAppState(next), state));

  return {
    look,
    tap,
    rest: () => rest(page),
    async type(control, text) {
      await unlessClosed(() => page.evaluate((index) => window.usable?.[index]?.focus(), control));
      // Selects the old text, so that the new text replaces it. An empty text inserts nothing, so
      // Delete clears the field instead.
      await page.keyboard.press('ControlOrMeta+A');
      await (text ? page.keyboard.insertText(text) : page.keyboard.press('Delete'));
    },
    async scroll() {
      await page.mouse.move(195, 500);
      await page.mouse.wheel(0, 3000);
    },
    async back() {
      if (!isStage) return unlessClosed(() => page.evaluate(() => void window.device?.pressBack()));
      // A stage has no device button here: a cover is closed with Escape, otherwise the last
      // control named `… back` is tapped. With none, the index is -1, which finds no element, and
      // nothing is clicked.
      const { controls, isCovered } = await look();
      if (isCovered) await page.keyboard.press('Escape');
      else await tap(controls.findLastIndex(({ name }) => name.endsWith(' back')));
    },
    async goAway() {
      await setAppState('background');
      // Leaves the app in the background for a moment before the state is reset.
      await pause(50);
      await setAppState(null);
    },
    async restart() {
      await page.close();
      // The context stays, and its local storage with it, so the app starts from what it saved.
      // Listeners belong to a page, so the new one needs its own.
      page = await newPage();
      cancelPickers();
      await page.goto(`${PRODUCTION_WEB_ORIGIN}/#${addressOf(place)}`);
      // The app may come back signed in, signed out or with an alert, and whichever appears first
      // ends the wait.
      await page.locator('[data-testid=tab-plaza], [data-testid=auth-phone], [role=alert]').first().waitFor();
    },
    // Hands over the errors and empties the list in one step, so each is reported once.
    takeErrors: () => errors.splice(0),
    close: () => context.close(),
  };
}
