import type { Page } from 'playwright-core';

import { rest, watch } from '../journeys/rest';
import { createSheets } from '../journeys/sheets';
import { PRODUCTION_WEB_ORIGIN } from '../src/core/settings';
import type { Name, Place } from './places';
import type { StagePlace } from './stagePlaces';

const named = (page: Page, name: Name, kind = '*') =>
  page
    .getByText(name, { exact: true })
    .or(page.getByLabel(name, { exact: true }))
    .or(page.getByPlaceholder(name, { exact: true }))
    .and(page.locator(kind))
    .filter({ visible: true })
    .last();

export function addressOf(place: Place | StagePlace): string {
  const start = 'screen' in place ? place.screen : `${place.open ? 'ios-open' : 'ios'}/${place.at}`;
  return place.id ? `${start}/${encodeURIComponent(place.id)}` : start;
}

/** Starts the app in a browser's page and takes the place's steps. Fails when the place doesn't show. */
export async function goToPlace(page: Page, place: Place | StagePlace): Promise<void> {
  const { picks, steps = [], shows } = place;
  if (picks) createSheets(() => page).willPick(picks);
  await watch(page);
  await page.goto(`${PRODUCTION_WEB_ORIGIN}/#${addressOf(place)}`);
  await page.locator('[data-testid=tab-plaza], [data-testid=auth-phone]').waitFor();
  for (const step of steps) {
    if (typeof step === 'object' && 'into' in step)
      await named(page, step.into, 'input, textarea').fill(step.type);
    else await named(page, step).click();
  }
  await rest(page);
  // A scene whose screen failed shows a sentence in place of this.
  if ('at' in place && place.as !== null)
    await page.getByTestId('stage-scene').filter({ visible: true }).waitFor();
  if (!shows) return;
  // What a step has opened may stand below the edge.
  await (steps.length ? named(page, shows).scrollIntoViewIfNeeded() : named(page, shows).waitFor());
}
