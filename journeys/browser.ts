import { type Browser, chromium } from 'playwright-core';

import { findChrome } from '../sandbox/browser';

/** On 64-bit Intel Linux the browser comes with a package; elsewhere the installed Chrome serves. */
export async function launchBrowser(flags: string[]): Promise<Browser> {
  const packaged = process.platform === 'linux' && process.arch === 'x64';
  const executablePath = packaged ? await packagedChromium() : findChrome();
  if (!executablePath)
    throw new Error('No Chrome or Chromium found. Install one, or name it in CHROME_PATH.');
  return chromium.launch({ executablePath, args: [...flags, '--no-sandbox'] });
}

async function packagedChromium(): Promise<string> {
  // Without this setting it doesn't unpack the libraries that a bare machine lacks.
  process.env.VERCEL = '1';
  const { default: packaged } = await import('@sparticuz/chromium');
  return packaged.executablePath();
}
