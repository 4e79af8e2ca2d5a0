import { afterAll, afterEach, beforeEach, vi } from 'vitest';

import { removeAllFiles } from '../src/platform/files.node';
import { forgetPhones, takeNewPhone } from '../src/platform/newPhone.node';
import { setOpenPaths } from '../src/platform/shutPaths';

// The files of a worker share its process, which is three times as quick as one for each. So every file
// loads the app's modules afresh, and leaves nothing behind that belongs to the process.
vi.resetModules();

// Looks more often than it would by itself, and gives a busy machine more time.
const { waitFor } = vi;
vi.waitFor = (check, options) =>
  waitFor(check, typeof options === 'number' ? options : { interval: 5, timeout: 5000, ...options });

beforeEach(takeNewPhone);
afterEach(() => setOpenPaths([]));

afterAll(() => {
  vi.waitFor = waitFor;
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
  removeAllFiles();
  forgetPhones();
});
