import type { Locator, Page } from 'playwright-core';
import { expect } from 'vitest';

import type { AppState } from '../src/platform/ports';
import { rest } from './rest';
import { createSheets } from './sheets';

/** What a member sees and does on the phone, in the words of all journeys. Hidden screens don't count. */
export function createHands(page: () => Page) {
  const visible = { visible: true };
  const ofRole = (role: 'button' | 'heading' | 'tab') => (name: string | RegExp) =>
    page().getByRole(role, { name, exact: true }).filter(visible);

  const hands = {
    ...createSheets(page),

    /** Found by its whole name; a pattern finds a part. */
    button: ofRole('button'),
    heading: ofRole('heading'),
    tab: ofRole('tab'),
    text: (shown: string | RegExp) => page().getByText(shown, { exact: true }).filter(visible),
    field: (placeholder: string) => page().getByPlaceholder(placeholder).filter(visible),

    /** Names the current community, and opens the sheet with the others. */
    communitySwitcher: () => page().getByTestId('community-switcher-trigger'),
    async switchCommunity(name: string): Promise<void> {
      await hands.communitySwitcher().click();
      await page().getByRole('dialog').getByRole('button', { name }).click();
    },

    /** A course's page can't be left while it reads the member's review from the phone. */
    async seeCourse(title: string): Promise<void> {
      await hands.heading(title).waitFor();
      await hands.button('重新核对我的评价').and(page().locator(':not([aria-disabled=true])')).waitFor();
    },

    /** Presses, typing and all else that a member does wait for this by themselves. */
    rest: () => rest(page()),

    /** The phone's own back button. */
    async back() {
      await rest(page());
      await page().evaluate(() => window.device!.pressBack());
    },
    /** The back button in the header of a scene on the iOS stage. */
    sceneBack: () => hands.button(/(Go|,) back$/),
    /** A link from outside the app: 'posts/…'. */
    async openLink(place: string) {
      await rest(page());
      await page().evaluate((url) => window.device!.openLink(url), `zentrova://${place}`);
    },
    async setAppState(state: AppState) {
      await rest(page());
      await page().evaluate((next) => window.device!.setAppState(next), state);
    },

    /** Presses what leads to WeChat, and answers the cashier's window beside the phone. */
    async cashierAfter(pressed: Locator) {
      const [beside] = await Promise.all([page().waitForEvent('popup'), pressed.click()]);
      const button = (name: string) => beside.getByRole('button', { name, exact: true });
      await button('取消').waitFor();
      return {
        button,
        text: (shown: RegExp) => beside.getByText(shown),
        close: () => beside.close(),
        /** Decides, and sees the window go. */
        leaveBy: (name: string) =>
          Promise.all([beside.waitForEvent('close'), button(name).dispatchEvent('click')]),
      };
    },

    async waitUntilInSight(content: string | RegExp): Promise<void> {
      await expect
        .poll(async () => {
          const box = await hands.text(content).boundingBox();
          return box !== null && box.y >= 0 && box.y < page().viewportSize()!.height;
        })
        .toBe(true);
    },

    /** Rows far down are only there once the member has come near them. */
    async scrollTo(row: Locator): Promise<void> {
      await page().mouse.move(195, 500);
      await expect
        .poll(async () => {
          // What arrives above the row would push it out of the drawn ones again.
          await rest(page());
          if (await row.isVisible()) return true;
          await page().mouse.wheel(0, 400);
          return false;
        })
        .toBe(true);
      await row.evaluate((element) => element.scrollIntoView({ block: 'center' }));
      await rest(page());
    },

    /** Opens a row far down; the answer checks that the member has come back to the same place. */
    async openRow(row: Locator): Promise<() => Promise<void>> {
      await hands.scrollTo(row);
      const place = await placeOf(row);
      await row.click();
      return () => expect.poll(async () => Math.abs((await placeOf(row)) - place)).toBeLessThan(2);
    },
  };
  return hands;
}

/** The height at which something is on the screen, once it stands still. */
function placeOf(element: Locator): Promise<number> {
  return element.evaluate(async (row) => {
    let place = Number.NaN;
    for (let still = 0; still < 3;) {
      await new Promise(requestAnimationFrame);
      const { y } = row.getBoundingClientRect();
      still = y === place ? still + 1 : 0;
      place = y;
    }
    return place;
  });
}
