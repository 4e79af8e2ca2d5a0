import { phoneFlags } from '../sandbox/browser';
import { createSandbox } from '../sandbox/sandbox';
import { serve } from '../sandbox/server';
import { PRODUCTION_WEB_ORIGIN } from '../src/core/settings';
import { launchBrowser } from './browser';
import { bundledApp } from './bundle';

export const SOLVERS = ['phone', 'page', 'page without WebAssembly'] as const;

/** The verification gate by itself, in a real browser on a sandbox of its own. */
export async function openGates() {
  const sandbox = createSandbox();
  const server = await serve(sandbox, await bundledApp('gatePage.tsx'));
  const browser = await launchBrowser(phoneFlags(server));
  return {
    browser,
    verification: sandbox.world.verification,
    /** Who solves: the phone's own module, or the page by itself, with WebAssembly or without. */
    async open(solver: (typeof SOLVERS)[number]) {
      const page = await browser.newPage();
      if (solver === 'page without WebAssembly') {
        await page.route('**/cap_wasm_bg.wasm', (route) => route.fulfill({ status: 404 }));
      }
      await page.goto(`${PRODUCTION_WEB_ORIGIN}/${solver === 'phone' ? '#phone' : ''}`);
      const verify = async () => {
        await page.getByText('开始 ZTV 智能验证').click();
        await page.getByText('✓ ZTV 智能验证已完成').waitFor();
        return page.getByTestId('token').innerText();
      };
      return { page, verify };
    },
    async close() {
      await browser.close();
      await server.close();
    },
  };
}
