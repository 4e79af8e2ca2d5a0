import { afterAll, vi } from 'vitest';

// The files of a worker share its process, which is three times as quick as one for each. So every file
// loads the app's modules afresh, and leaves nothing behind that belongs to the process.
vi.resetModules();

afterAll(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
});
