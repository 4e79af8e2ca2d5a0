import type { TestProject } from 'vitest/node';

import { androidBundle } from '../scripts/androidBundle';

declare module 'vitest' {
  export interface ProvidedContext {
    /** The file of the Android bundle; its source map lies beside it. */
    androidBundle: string;
  }
}

export default async function setup(project: TestProject) {
  project.provide('androidBundle', await androidBundle());
}
