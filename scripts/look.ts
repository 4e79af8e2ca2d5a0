// `npm run look`: a picture of every built screen in each style, in `.sandbox/look/`, and what axe-core finds.
//   npm run look -- settings profile      only these
import { mkdirSync } from 'node:fs';
import path from 'node:path';

import type { Page } from 'playwright-core';

import { isBuilt } from '../src/app/screens/LoadedScreen';
import { screenOfRoute } from '../src/app/screens/screenOfRoute';
import { PRODUCTION_WEB_ORIGIN } from '../src/core/settings';
import { appScreens, createRoute, type Route } from '../src/navigation/routes';
import { ANDROID_APPEARANCE_STORAGE_KEY, androidAppearanceStyles } from '../src/ui/appearance/preferences';
import { axeFindings } from '../journeys/axe';
import { storedSession } from '../journeys/storedValues';
import type { World } from '../sandbox/world';
import { openBrowserPhones } from './browserPhones';

const PICTURES = path.join(import.meta.dirname, '../.sandbox/look');

function builtRoutes({ accounts, communities, posts, courses, activities }: World): Route[] {
  const community = communities.reading.id;
  const course = courses.of(community)[0]!;
  const ids: Partial<Record<string, string>> = {
    postDetail: posts.of(community)[0]!.id,
    postEdit: posts.all.find(({ authorId }) => authorId === accounts.lin.id)?.id,
    author: accounts.chen.id,
    courseDetail: course.id,
    courseManageDetail: course.id,
    courseLesson: `${course.id}|${course.chapters[0]!.lessons[0]!.id}`,
    activityDetail: activities.of(community)[0]!.id,
  };
  const withoutId = ['activities', 'orders', 'settings', 'communities'];
  const routes = appScreens
    .map((screen) => createRoute(screen, ids[screen] ?? (withoutId.includes(screen) ? null : community)))
    .concat(
      { screen: 'communities', entityId: 'discover' },
      { screen: 'communities', entityId: 'rankings' },
      { screen: 'settings', entityId: 'blocked-users' },
      { screen: 'settings', entityId: 'account-deletion' },
    );
  return routes.filter((route) => {
    const name = screenOfRoute(route);
    return typeof name === 'string' && isBuilt(name);
  });
}

/** Until nothing loads and nothing changes any more. */
async function settle(page: Page): Promise<void> {
  await page.getByTestId('tab-plaza').waitFor();
  const root = page.locator('#root');
  for (let before = ''; ;) {
    await page.waitForLoadState('networkidle');
    const now = await root.innerHTML();
    if (now === before) return;
    before = now;
    await page.waitForTimeout(400);
  }
}

const nameOf = ({ screen, entityId = '' }: Route) =>
  /^[a-z-]+$/.test(entityId) ? `${screen}-${entityId}` : screen;

async function main() {
  const wanted = process.argv.slice(2);
  mkdirSync(PICTURES, { recursive: true });
  const phones = await openBrowserPhones();
  const { world } = phones.sandbox;
  const built = builtRoutes(world);
  const called = (name: string) => built.filter((route) => [route.screen, nameOf(route)].includes(name));
  const unknown = wanted.find((name) => !called(name).length);
  if (unknown) {
    await phones.close();
    console.error(`There is no built screen '${unknown}'; take one of: ${built.map(nameOf).join(', ')}.`);
    process.exitCode = 1;
    return;
  }
  const routes = wanted.length ? wanted.flatMap(called) : built;
  const found = new Map<string, string>();

  async function lookIn(style: string): Promise<void> {
    const { context, page } = await phones.open({
      ...storedSession(world.sessions.open(world.accounts.lin)),
      [ANDROID_APPEARANCE_STORAGE_KEY]: JSON.stringify({ style, reduceMotion: true }),
    });
    page.on('pageerror', (error) => found.set(`${style} ${page.url()} error`, error.message));
    for (const route of routes) {
      const name = nameOf(route);
      await page.goto('about:blank');
      const place = [route.screen, route.entityId].filter(Boolean).map((part) => encodeURIComponent(part!));
      await page.goto(`${PRODUCTION_WEB_ORIGIN}/#${place.join('/')}`);
      await settle(page);
      await page.screenshot({ path: path.join(PICTURES, `${name}-${style}.png`) });
      for (const { rule, html } of await axeFindings(page)) {
        found.set(`${name} ${style} ${rule}`, html.slice(0, 300));
      }
    }
    await context.close();
  }

  try {
    await Promise.all(androidAppearanceStyles.map(({ value }) => lookIn(value)));
  } finally {
    await phones.close();
  }
  console.log(`${routes.length} screens in ${androidAppearanceStyles.length} styles: ${PICTURES}`);

  for (const [finding, html] of found) console.log(`\n✗ ${finding}\n  ${html}`);
  process.exitCode = found.size ? 1 : 0;
}

void main();
