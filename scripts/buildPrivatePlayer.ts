// Makes the script that the private player carries into its web view:
//   npx tsx scripts/buildPrivatePlayer.ts
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';

import { bundle, generatedConstants } from './carriedScripts';

const folder = join(import.meta.dirname, '../src/courses/preview/player');

export const PLAYER_PAGE_FILE = join(folder, 'playerPage.generated.ts');

export const buildPrivatePlayer = async (): Promise<string> =>
  generatedConstants('buildPrivatePlayer.ts', {
    PLAYER_PAGE_SCRIPT: await bundle("import './playerPage.web'", folder),
  });

if (process.argv[1] === import.meta.filename) {
  void buildPrivatePlayer().then((text) => writeFile(PLAYER_PAGE_FILE, text));
}
