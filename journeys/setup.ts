import type { TestProject } from 'vitest/node';

import { keptExport } from '../scripts/keptExport';
import { browserProgram } from './browser';

declare module 'vitest' {
  export interface ProvidedContext {
    /** The folder of the exported app. */
    app: string;
  }
}

/** Once for all journeys: the app as a release would be, and the browser unpacked. */
export default async function setup(project: TestProject) {
  const [app] = await Promise.all([keptExport('web'), browserProgram()]);
  project.provide('app', app);
}
