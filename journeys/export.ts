import { phoneFlags } from '../sandbox/browser';
import { createSandbox } from '../sandbox/sandbox';
import { serve } from '../sandbox/server';
import { PRODUCTION_WEB_ORIGIN } from '../src/core/settings';
import { launchBrowser, PHONE } from './browser';
import { bundledApp } from './bundle';
import { createSheets } from './sheets';

/** The export of `lin`'s members, in a browser of its own. */
export async function openExport() {
  const sandbox = createSandbox();
  const { sessions, accounts, communities } = sandbox.world;
  const server = await serve(sandbox, await bundledApp('exportPage.tsx'));
  const browser = await launchBrowser(phoneFlags(server));
  const page = await browser.newPage(PHONE);
  await page.goto(PRODUCTION_WEB_ORIGIN);
  const target = { kind: 'members', communityId: communities.reading.id } as const;
  await page.evaluate((identity) => window.showExport(identity), {
    token: sessions.open(accounts.lin),
    target,
  });
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  return {
    ...createSheets(() => page),
    button,
    sandbox,
    page,
    async confirmExport() {
      await button('导出成员资料').click();
      await button('确认导出').click();
    },
    async close() {
      await browser.close();
      await server.close();
    },
  };
}
