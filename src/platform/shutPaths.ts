import type { ShutPaths } from './ports';

/** On a phone nothing opens what the build keeps shut. */
export const shutPaths: ShutPaths = { isOpen: () => false, modes: () => ({ platform: 'android' }) };
