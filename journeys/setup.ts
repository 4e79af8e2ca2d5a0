import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, renameSync, rmSync, statSync, utimesSync } from 'node:fs';
import path from 'node:path';

import type { TestProject } from 'vitest/node';

import { expoExport } from '../scripts/expoExport';
import { browserProgram } from './browser';

const ROOT = path.join(import.meta.dirname, '..');
const KEPT = path.join(ROOT, '.sandbox');

declare module 'vitest' {
  export interface ProvidedContext {
    /** The folder of the exported app. */
    app: string;
  }
}

/** Once for all journeys: the app as a release would be, and the browser unpacked. */
export default async function setup(project: TestProject) {
  const [app] = await Promise.all([exportApp(), browserProgram()]);
  project.provide('app', app);
}

/** An export of the same sources is taken again. */
export async function exportApp(): Promise<string> {
  const folder = path.join(KEPT, `app-${digestOfSources()}`);
  if (existsSync(folder)) {
    utimesSync(folder, new Date(), new Date());
    return folder;
  }
  const unfinished = `${folder}.${process.pid}`;
  await expoExport('web', unfinished);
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
    .filter((file) => !/\.(test|node)\.tsx?$|[\\/]testing[\\/]/.test(file));
  const settings = ['app.json', 'app.config.ts', 'metro.config.js', 'package-lock.json'].map((name) =>
    path.join(ROOT, name),
  );
  const hash = createHash('sha256');
  for (const file of [...settings, ...sources.sort()]) hash.update(file).update(readFileSync(file));
  const buildSettings = Object.keys(process.env).filter((name) => name.startsWith('EXPO_PUBLIC_'));
  for (const name of buildSettings.sort()) hash.update(`${name}=${process.env[name]}`);
  return hash.digest('hex').slice(0, 16);
}
