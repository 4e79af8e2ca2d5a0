import { type Browser, chromium } from 'playwright-core';

import { findChrome } from '../sandbox/browser';
import { withChineseFont } from '../sandbox/systemFont';

/** What a page finds out about the phone that it's on. */
export const PHONE = {
  viewport: { width: 390, height: 844 },
  locale: 'zh-CN',
  timezoneId: 'Asia/Shanghai',
  permissions: ['camera', 'clipboard-read', 'clipboard-write'],
};

export async function launchBrowser(flags: string[]): Promise<Browser> {
  const options = { executablePath: await browserProgram(), args: flags, env: await withChineseFont() };
  // On a busy machine the browser sometimes dies while it starts.
  return chromium.launch(options).catch(() => chromium.launch(options));
}

/** On 64-bit Intel Linux the browser comes with a package; elsewhere the installed Chrome serves. */
export async function browserProgram(): Promise<string> {
  if (process.platform === 'linux' && process.arch === 'x64') {
    // Without this setting it doesn't unpack the libraries that a bare machine lacks.
    process.env.VERCEL = '1';
    const { default: packaged } = await import('@sparticuz/chromium');
    return packaged.executablePath();
  }
  const installed = findChrome();
  if (!installed) throw new Error('No Chrome or Chromium found. Install one, or name it in CHROME_PATH.');
  return installed;
}
