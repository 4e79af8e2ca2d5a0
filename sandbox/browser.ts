import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';

import { productHosts } from './certificate';

/** Leads the product's hosts to the sandbox's port, under their real addresses and without a warning. */
export function phoneFlags({ port, keyHash }: { port: number; keyHash: string }): string[] {
  const rules = productHosts().map((host) => `MAP ${host}:443 127.0.0.1:${port}`);
  return [`--host-resolver-rules=${rules.join(',')}`, `--ignore-certificate-errors-spki-list=${keyHash}`];
}

/** A window of phone size with nothing of a desktop's browser in it. */
export const WINDOW_FLAGS = [
  '--window-size=390,874',
  '--lang=zh-CN',
  '--hide-scrollbars',
  '--disable-features=Translate',
  // The cashier may open long after the member's tap.
  '--disable-popup-blocking',
  // Without this flag, a bar warns of the flags that lead to the sandbox.
  '--test-type',
];

/** Tells a new profile what no flag can: not to offer translations, nor to keep or correct what is typed. */
export function prepareProfile(folder: string): void {
  const preferences = {
    translate: { enabled: false },
    intl: { accept_languages: 'zh-CN,zh', selected_languages: 'zh-CN,zh' },
    credentials_enable_service: false,
    profile: { password_manager_leak_detection: false },
    autofill: { profile_enabled: false, credit_card_enabled: false },
    browser: { enable_spellchecking: false },
  };
  mkdirSync(path.join(folder, 'Default'), { recursive: true });
  writeFileSync(path.join(folder, 'Default', 'Preferences'), JSON.stringify(preferences));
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
