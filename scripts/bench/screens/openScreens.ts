import type { Page } from 'playwright-core';

import { storedSession } from '../../../journeys/storedValues';
import type { World } from '../../../sandbox/world';
import type { Account } from '../../../sandbox/world/accounts';
import { screenOfRoute } from '../../../src/app/screens/screenOfRoute';
import { PRODUCTION_WEB_ORIGIN } from '../../../src/core/settings';
import { createRoute, type Route } from '../../../src/navigation/routes';
import type { openBrowserPhones } from '../../browserPhones';
import { loadPlaces } from '../../places';
import { addButton, type Move } from './addButton';

export type Phones = Awaited<ReturnType<typeof openBrowserPhones>>;

/** React's record of a drawn component, as far as it's read here. */
interface Drawn {
  child: Drawn | null;
  memoizedProps: {
    app?: { operations: { commit(route: Route): void; navigate(screen: string, id?: string): void } };
  } | null;
}

/** The first place of each route, screen and entry of the management, but for the plaza, where all begins. */
export async function allScreens(world: World) {
  const screens = new Map<string, { name: string; route: Route; account: Account }>();
  for (const [name, place] of Object.entries((await loadPlaces())(world))) {
    const { screen, id, as: account = world.accounts.lin } = place;
    const route = createRoute(screen, id);
    const key = JSON.stringify([screen, screenOfRoute(route), screen === 'management' && id?.split('|')[1]]);
    if (account && screen !== 'plaza' && screenOfRoute(route) && !screens.has(key)) {
      screens.set(key, { name, route, account });
    }
  }
  return [...screens.values()];
}

/** Until nothing has come or gone on the page for a moment. */
export const atRest = (page: Page) =>
  page.evaluate(async () => {
    let hasChanged = true;
    const changes = new MutationObserver(() => (hasChanged = true));
    changes.observe(document.body, { subtree: true, childList: true });
    while (hasChanged) {
      hasChanged = false;
      await new Promise((resolve) => setTimeout(resolve, 100));
    }
    changes.disconnect();
  });

/** A new phone that shows the plaza, with a button in its corner that leads to any route. */
export async function startAtPlaza(phones: Phones, account: Account) {
  const { context, page } = await phones.open(storedSession(phones.sandbox.world.sessions.open(account)));
  await page.goto(PRODUCTION_WEB_ORIGIN);
  await page.getByTestId('plaza-card').first().waitFor();
  await atRest(page);
  const tap = await addButton(page);

  const stack = await page
    .getByTestId('plaza-card')
    .first()
    .evaluateHandle((card) => {
      // The plaza's layer is the outermost thing around a card that lies above its neighbours.
      let layer = card;
      for (let above: HTMLElement | null = card.parentElement; above; above = above.parentElement) {
        if (getComputedStyle(above).zIndex === '1') layer = above;
      }
      return layer.parentElement!;
    });

  /** Milliseconds from the tap until the frame in which the plaza has gone, or is back, has been drawn. */
  async function tapTo(route: Route): Promise<number> {
    const move = await stack.evaluateHandle((layers, { screen, entityId }): Move => {
      const root = Object.entries(document.getElementById('root')!).find(([key]) =>
        key.startsWith('__reactContainer'),
      )!;
      let drawn: Drawn = root[1].stateNode.current;
      while (!drawn.memoizedProps?.app) drawn = drawn.child!;
      const { operations } = drawn.memoizedProps.app;
      return {
        to: screen,
        begin() {
          // A screen that is still reading would refuse to be left.
          if (screen === 'plaza') operations.commit({ screen });
          else operations.navigate(screen, entityId);
        },
        isShown() {
          return !layers.firstElementChild!.ariaHidden === (screen === 'plaza');
        },
      };
    }, route);
    return tap(move);
  }
  return { context, page, tapTo };
}
