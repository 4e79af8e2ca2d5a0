import { type ComponentType, lazy, type ReactNode } from 'react';

import type { AppScreen } from '../../navigation/routes';
import type { Shell } from '../screens/screenArguments';

/** What a scene has to offer. Its `navigate` is the scene's own. */
export interface SceneInputs extends Shell {
  screen: AppScreen;
  entityId: string | undefined;
  /** Of the current community; empty while there is none. */
  communityId: string;
  contextVersion: string;
}

export type IOSScreen = ComponentType<SceneInputs> & {
  /** Asks for its code ahead of the first drawing. */
  load: () => Promise<unknown>;
};

/** A line of a table: where the code is, and how to draw it once it's there. `draw` may use hooks. */
export function iosScreen<Code>(
  load: () => Promise<Code>,
  draw: (code: Code, inputs: SceneInputs) => ReactNode,
): IOSScreen {
  const Screen = lazy(async () => {
    const code = await load();
    return { default: (inputs: SceneInputs) => draw(code, inputs) };
  });
  return Object.assign(Screen, { load });
}
