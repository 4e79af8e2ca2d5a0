import { readdirSync } from 'node:fs';
import path from 'node:path';

import { keptExport } from './keptExport';

/** The bundle of a release before it's compiled, as text that a person can read. Its source map lies beside it. */
export async function androidBundle(): Promise<string> {
  const app = await keptExport('android', ['--no-bytecode', '--no-minify', '--source-maps']);
  const folder = path.join(app, '_expo/static/js/android');
  const file = readdirSync(folder).find((name) => name.endsWith('.js'));
  if (!file) throw new Error('The export has no bundle.');
  return path.join(folder, file);
}
