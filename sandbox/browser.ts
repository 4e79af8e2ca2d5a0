import { existsSync } from 'node:fs';
import path from 'node:path';

import { productHosts } from './certificate';

/** Leads the product's hosts to the sandbox's port, under their real addresses and without a warning. */
export function phoneFlags({ port, keyHash }: { port: number; keyHash: string }): string[] {
  const rules = productHosts().map((host) => `MAP ${host}:443 127.0.0.1:${port}`);
  return [`--host-resolver-rules=${rules.join(',')}`, `--ignore-certificate-errors-spki-list=${keyHash}`];
}

const PROGRAMS = ['google-chrome', 'google-chrome-stable', 'chromium', 'chromium-browser'];

/** The installed Chrome or Chromium; the setting CHROME_PATH goes before all others. */
export function findChrome(env: NodeJS.ProcessEnv = process.env): string | null {
  if (env.CHROME_PATH) return existsSync(env.CHROME_PATH) ? env.CHROME_PATH : null;
  const folders = (env.PATH ?? '').split(path.delimiter).filter(Boolean);
  const windows = [env.PROGRAMFILES, env['PROGRAMFILES(X86)'], env.LOCALAPPDATA].filter(Boolean) as string[];
  const places = [
    ...PROGRAMS.flatMap((name) => folders.map((folder) => path.join(folder, name))),
    '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
    '/Applications/Chromium.app/Contents/MacOS/Chromium',
    ...windows.map((folder) => path.join(folder, 'Google', 'Chrome', 'Application', 'chrome.exe')),
  ];
  return places.find((place) => existsSync(place)) ?? null;
}
