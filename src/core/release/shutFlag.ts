import { shutPaths } from '../../platform/shutPaths';

/** The flag of a path that this build keeps shut. Call it where it's needed: a test opens it after loading. */
export const shutFlag = (name: string) => (): boolean => shutPaths.isOpen(name);
