/*
 * Exports the app and keeps the result under `.sandbox`, in a folder whose name holds the platform
 * and a digest of the sources and settings. A call with the same digest gets that folder back
 * without an export; otherwise a new one is made, and old ones are cleared away.
 */
import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, renameSync, rmSync, statSync, utimesSync } from 'node:fs';
import path from 'node:path';

import { expoExport } from './expoExport';

const ROOT = path.join(import.meta.dirname, '..');
const KEPT = path.join(ROOT, '.sandbox');

/** The folder of the exported app. An export of the same sources is taken again. */
export async function keptExport(platform: 'web' | 'android', flags: string[] = []): Promise<string> {
  const folder = path.join(KEPT, `app-${platform}-${digestOfSources()}`);
  if (existsSync(folder)) {
    // The new time keeps a folder in use from the cleaning below, which removes what is older than
    // an hour.
    utimesSync(folder, new Date(), new Date());
    return folder;
  }
  // The export grows under a name with this process's number, so an unfinished one never bears the
  // final name.
  const unfinished = `${folder}.${process.pid}`;
  await expoExport(platform, unfinished, flags);
  // Another process may have finished the same export meanwhile; then its folder stays and this
  // one goes.
  if (existsSync(folder)) rmSync(unfinished, { recursive: true });
  else renameSync(unfinished, folder);
  for (const name of readdirSync(KEPT)) {
    const old = path.join(KEPT, name);
    if (name.startsWith('app-') && Date.now() - statSync(old).mtimeMs > 3_600_000) {
      rmSync(old, { recursive: true, force: true });
    }
  }
  return folder;
}

function digestOfSources(): string {
  const sources = readdirSync(path.join(ROOT, 'src'), { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => path.join(entry.parentPath, entry.name))
    .filter((file) => !/\.(test|node)\.tsx?$|\.generated\.html|[\\/]testing[\\/]/.test(file));
  const settings = [
    'app.json',
    'app.config.ts',
    'metro.config.js',
    'package-lock.json',
    'scripts/buildPdfPage.ts',
    'scripts/carriedScripts.ts',
  ].map((name) => path.join(ROOT, name));
  const hash = createHash('sha256');
  // Sorted, so that the order in which folders are read can't change the digest. Path and content
  // both count, so a renamed file needs a new export.
  for (const file of [...settings, ...sources.sort()]) hash.update(file).update(readFileSync(file));
  // Expo writes the values of these variables into the bundle, so another value needs another
  // export.
  const buildSettings = Object.keys(process.env).filter((name) => name.startsWith('EXPO_PUBLIC_'));
  for (const name of buildSettings.sort()) hash.update(`${name}=${process.env[name]}`);
  return hash.digest('hex').slice(0, 16);
}
