// `npm run look`: a picture of every place in each style, in `.sandbox/look/`, and what axe-core finds.
//   npm run look -- post settings      only these, with 'post-report' and the like
//   npm run look -- ios                those of the iOS stage
import { mkdirSync } from 'node:fs';
import path from 'node:path';

import { ANDROID_APPEARANCE_STORAGE_KEY, androidAppearanceStyles } from '../src/ui/appearance/preferences';
import { defaultIOSAppearance, iosAppearanceKey } from '../src/ui/ios/appearancePreferences';
import { axeFindings } from '../journeys/axe';
import { storedSession } from '../journeys/storedValues';
import { openBrowserPhones } from './browserPhones';
import { goToPlace } from './goToPlace';
import { loadPlaces } from './places';
import { loadStagePlaces } from './stagePlaces';

const PICTURES = path.join(import.meta.dirname, '../.sandbox/look');

async function main() {
  const wanted = process.argv.slice(2);
  mkdirSync(PICTURES, { recursive: true });
  const placesOf = await loadPlaces();
  const stagePlacesOf = await loadStagePlaces();
  const phones = await openBrowserPhones();
  const { world } = phones.sandbox;
  const all = Object.entries({ ...placesOf(world), ...stagePlacesOf(world) });
  const called = (word: string) =>
    all.filter(
      ([name, place]) => ('screen' in place && place.screen === word) || `${name}-`.startsWith(`${word}-`),
    );
  const unknown = wanted.find((word) => !called(word).length);
  if (unknown) {
    await phones.close();
    console.error(`There is no place '${unknown}'; take one of: ${all.map(([name]) => name).join(', ')}.`);
    process.exitCode = 1;
    return;
  }
  const places = new Map(wanted.length ? wanted.flatMap(called) : all);
  const found = new Map<string, string>();

  async function lookIn(style: string): Promise<void> {
    for (const [name, place] of places) {
      const { as: account = world.accounts.lin } = place;
      const { context, page } = await phones.open({
        ...(account && storedSession(world.sessions.open(account))),
        ...place.stored,
        [ANDROID_APPEARANCE_STORAGE_KEY]: JSON.stringify({ style, reduceMotion: true }),
        [iosAppearanceKey]: JSON.stringify({ ...defaultIOSAppearance, style, reduceMotion: true }),
      });
      page.setDefaultTimeout(15_000);
      page.on('pageerror', (error) => found.set(`${name} ${style} error`, error.message));
      await goToPlace(page, place).catch((error) => found.set(`${name} ${style} not reached`, String(error)));
      await page.screenshot({ path: path.join(PICTURES, `${name}-${style}.png`) });
      for (const { rule, html } of await axeFindings(page)) {
        found.set(`${name} ${style} ${rule}`, html.slice(0, 300));
      }
      await context.close();
    }
  }

  try {
    await Promise.all(androidAppearanceStyles.map(({ value }) => lookIn(value)));
  } finally {
    await phones.close();
  }
  console.log(`${places.size} places in ${androidAppearanceStyles.length} styles: ${PICTURES}`);

  for (const [finding, html] of found) console.log(`\n✗ ${finding}\n  ${html}`);
  process.exitCode = found.size ? 1 : 0;
}

void main();
