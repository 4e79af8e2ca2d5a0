import { readdirSync } from 'node:fs';
import path from 'node:path';

import type { TestProject } from 'vitest/node';

import { keptExport } from '../scripts/keptExport';

declare module 'vitest' {
  export interface ProvidedContext {
    /** The file of the Android bundle; its source map lies beside it. */
    androidBundle: string;
  }
}

/** Once for all tests: the bundle of a release, as text that Node can run and a person can read. */
export default async function setup(project: TestProject) {
  const app = await keptExport('android', ['--no-bytecode', '--no-minify', '--source-maps']);
  const folder = path.join(app, '_expo/static/js/android');
  const file = readdirSync(folder).find((name) => name.endsWith('.js'));
  if (!file) throw new Error('The export has no bundle.');
  project.provide('androidBundle', path.join(folder, file));
}
