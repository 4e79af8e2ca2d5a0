/// <reference types="vite/types/importMeta.d.ts" />
import { readdirSync } from 'node:fs';
import { createRequire } from 'node:module';

import { isRoute, type Route } from './route';

type Exports = Record<string, unknown>;

/** Every file in `world/` and `routes/` is loaded, so no list of them has to be kept. */
function loadAreas(): Exports[] {
  // Vitest has its own loader, which `require` would bypass.
  if (import.meta.env) {
    return Object.values(
      import.meta.glob<Exports>(['./{world,routes}/**/*.ts', '!**/*.test.ts'], { eager: true }),
    );
  }
  const load = createRequire(import.meta.url);
  return ['world', 'routes'].flatMap((folder) =>
    readdirSync(new URL(folder, import.meta.url), { recursive: true, encoding: 'utf8' })
      .filter((name) => name.endsWith('.ts') && !name.endsWith('.test.ts'))
      .sort()
      .map((name): Exports => load(`./${folder}/${name}`)),
  );
}

/** The routes of all tables that those files export. */
export const areaRoutes: Route[] = loadAreas().flatMap(Object.values).flat().filter(isRoute);
