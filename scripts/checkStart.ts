// A browser must not load much before the first screen that can be used, signed in or not.
import { storedSession } from '../journeys/storedValues';
import { PRODUCTION_WEB_ORIGIN } from '../src/core/settings';
import { openBrowserPhones } from './browserPhones';

/**
 * In bytes, for all scripts of one start together; the report divides it by 1000.
 */
const LIMIT = 900_000;

async function main() {
  const phones = await openBrowserPhones();
  const { accounts, sessions } = phones.sandbox.world;

  // Opens the app with the given stored values and adds up the scripts whose responses came before
  // firstControl, a selector, was visible.
  async function measure(name: string, values: Record<string, string>, firstControl: string): Promise<void> {
    const { context, page } = await phones.open(values);
    const scripts: Promise<Buffer>[] = [];
    // Listens before the page is opened, or the first scripts would be missed.
    page.on('response', (response) => {
      if (response.request().resourceType() === 'script') scripts.push(response.body());
    });
    await page.goto(PRODUCTION_WEB_ORIGIN);
    await page.locator(firstControl).waitFor();
    const sizes = (await Promise.all(scripts)).map(({ length }) => length);
    const bytes = sizes.reduce((sum, size) => sum + size, 0);
    console.log(
      `${name}: ${sizes.length} scripts of ${Math.round(bytes / 1000)} KB, at most ${LIMIT / 1000}`,
    );
    // No bytes at all means that nothing was measured, so that fails too instead of passing as
    // very small.
    if (bytes > LIMIT || bytes === 0) process.exitCode = 1;
    await context.close();
  }

  try {
    await measure('sign-in', {}, '[data-testid=auth-phone]');
    await measure('plaza', storedSession(sessions.open(accounts.lin)), '[data-testid=tab-plaza]');
  } finally {
    await phones.close();
  }
}

void main();
