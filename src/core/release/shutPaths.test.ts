import { expect, test, vi } from 'vitest';

import { setHttpTransport } from '../../platform/http.node';
import { setOpenPaths, shutPaths } from '../../platform/shutPaths';
import { apiRequest } from '../api';
import { unguardedRequest } from '../testing/unguardedRequest';
import { shutFlag } from './shutFlag';

const flags = [shutFlag('one'), shutFlag('other')];
const asked = () => [...flags.map((flag) => flag()), shutPaths.modes()];

test('flags open by name or all at once', () => {
  setOpenPaths(['one']);
  expect(asked()).toEqual([true, false, { platform: 'android' }]);
  setOpenPaths('all', { platform: 'ios' });
  expect(asked()).toEqual([true, true, { platform: 'ios' }]);
});

test('all is shut, also after a test that opened it', () => {
  expect(asked()).toEqual([false, false, { platform: 'android' }]);
});

test('the phone’s port has no setter, and nothing that opens the others opens it', async () => {
  // With its ending, since the bare name leads to the browser's file here.
  const phone = await vi.importActual<{ shutPaths: typeof shutPaths }>('../../platform/shutPaths.ts');
  setOpenPaths('all', { platform: 'ios', diamondMode: 'on' });
  expect(Object.keys(phone)).toEqual(['shutPaths']);
  expect([phone.shutPaths.isOpen('one'), phone.shutPaths.modes()]).toEqual([false, { platform: 'android' }]);
});

test('a money write that the guard refuses leaves only by the request of the tests', async () => {
  const server = vi.fn(async () => Response.json({ id: 'r1' }));
  setHttpTransport(server);
  const write = ['/orders', { method: 'POST', body: '{"unknown":1}' }, 'token'] as const;
  await expect(apiRequest(...write)).rejects.toThrow(Error);
  expect(server).not.toHaveBeenCalled();
  expect(await unguardedRequest(...write)).toEqual({ id: 'r1' });
});
