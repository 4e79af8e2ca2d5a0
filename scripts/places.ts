import { readdirSync } from 'node:fs';
import path from 'node:path';

import type { World } from '../sandbox/world';
import type { Account } from '../sandbox/world/accounts';
import type { AppScreen } from '../src/navigation/routes';

/** The whole text, label or placeholder of something; a pattern finds a part. Of several, the last counts. */
export type Name = string | RegExp;

/** A screen, or a form or panel inside one, as `npm run look` and the check "android runs" open it. */
export interface Place {
  screen: AppScreen;
  id?: string;
  /** Who is signed in: `accounts.lin` when it's left out, nobody when it's null. */
  as?: Account | null;
  /** The place needs WeChat. The browser phone always has it, the phone of "android runs" only when asked. */
  wechat?: boolean;
  /** What the phone's secure store holds besides the session. */
  stored?: Record<string, string>;
  /** What the member chooses when a step opens the document picker. */
  picks?: { name: string; content: string | Uint8Array }[];
  /** What to tap or type from there. Steps only open things: the pictures all share one world. */
  steps?: (Name | { into: Name; type: string })[];
  /** What shows only once the place has loaded. */
  shows: Name;
}

/** What each file in `places/` exports as `places`. The keys name the pictures and the tests. */
export type Places = (world: World) => Record<string, Place>;

/** The places of all areas in a folder of the project. A new file is found by itself. */
export async function loadPlaces<Kind = Place>(
  name = 'places',
): Promise<(world: World) => Record<string, Kind>> {
  const folder = path.join(import.meta.dirname, '..', name);
  const areas: { places: (world: World) => Record<string, Kind> }[] = await Promise.all(
    readdirSync(folder)
      .filter((file) => file.endsWith('.ts'))
      .map((file) => import(path.join(folder, file))),
  );
  return (world) => {
    const entries = areas.flatMap(({ places }) => Object.entries(places(world)));
    const twice = entries.find(([name], index) => entries.findIndex(([other]) => other === name) < index);
    if (twice) throw new Error(`Two places are called '${twice[0]}'.`);
    return Object.fromEntries(entries);
  };
}
