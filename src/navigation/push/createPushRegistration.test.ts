import { beforeEach, expect, test } from 'vitest';

import type { ApiRequest } from '../../core/request/apiClient';
import { push, pushPhone } from '../../platform/push.node';
import { createMemoryStore, type StoredValues } from '../../platform/secureStore.node';
import { createPushRegistration } from './createPushRegistration';

const device = { id: 'd/1', userId: 'u1', platform: 'android', provider: 'expo', active: true };
const granted = { ...pushPhone, permission: true };
const undecided = { ...pushPhone };

let sent: string[];
let stored: StoredValues;
let answer: (path: string, method?: string) => unknown;
let registration: ReturnType<typeof createPushRegistration>;

beforeEach(() => {
  Object.assign(pushPhone, granted);
  sent = [];
  stored = new Map();
  answer = () => device;
  const request: ApiRequest = async (path, options) => {
    sent.push(`${options?.method} ${path}`);
    return answer(path, options?.method);
  };
  registration = createPushRegistration(push, createMemoryStore(stored), request);
});

const register = () => registration.registerPushDevice('t1', 'u1');
const signOff = () => registration.unregisterPushDeviceForAccount('t1', 'u1');
const id = () => [...stored].flatMap(([key, value]) => (key.includes('push_device') ? value : []));

test('registers the phone and signs it off with the id that the server gave', async () => {
  expect(await register()).toEqual({ registered: true, message: 'Push 设备注册成功', device });
  expect([id(), pushPhone.channels.length]).toEqual([['d/1'], 5]);
  expect([await signOff(), await signOff()]).toEqual([true, false]);
  expect([sent, id()]).toEqual([['POST /me/push-devices', 'DELETE /me/push-devices/d%2F1'], []]);
});

test('only a user who asks for notifications is asked for the permission', async () => {
  Object.assign(pushPhone, undecided);
  const refresh = await registration.refreshExistingPushRegistration('t1', 'u1');
  expect([refresh, pushPhone.permissionRequests]).toEqual([
    { registered: false, message: '通知权限未授权，可在系统设置中重新开启' },
    0,
  ]);
  expect([(await register()).registered, pushPhone.permissionRequests]).toEqual([true, 1]);
});

test.each<[string, () => unknown]>([
  ['was stopped', () => [{ ...device, active: false }]],
  ['can’t be looked up', () => Promise.reject(new Error('offline'))],
])('a phone that %s gets notifications again only if the member asks for them', async (_, list) => {
  const refresh = () => registration.refreshExistingPushRegistration('t1', 'u1').catch(() => null);
  await refresh();
  answer = (_path, method) => (method === 'POST' ? device : list());
  expect((await refresh())?.registered).not.toBe(true);
  expect(sent.filter((line) => line.startsWith('POST'))).toHaveLength(1);
  await register();
  list = () => [device];
  expect((await refresh())?.registered).toBe(true);
});

test('a phone that the server has forgotten is registered again at the next start', async () => {
  const refresh = () => registration.refreshExistingPushRegistration('t1', 'u1');
  await refresh();
  answer = (_path, method) => (method === 'POST' ? device : []);
  expect((await refresh()).registered).toBe(true);
});

test.each([{ physical: false }, { projectId: ' ' }, { permission: false, answerToPermissionRequest: false }])(
  'sends nothing from a phone with %j',
  async (phone) => {
    Object.assign(pushPhone, phone);
    expect([(await register()).registered, sent, id()]).toEqual([false, [], []]);
  },
);

test.each([{ active: false }, { userId: 'u2' }, { platform: 'ios' }, { provider: 'other' }, { id: '' }])(
  'does not take a reply with %j for a registration',
  async (wrong) => {
    answer = () => ({ ...device, ...wrong });
    await expect(register()).rejects.toThrow('Push 设备注册目标状态未确认');
    expect(id()).toEqual([]);
  },
);

test('forgets the phone even if the server does not answer', async () => {
  await register();
  answer = () => Promise.reject(new Error('offline'));
  await expect(signOff()).rejects.toThrow('offline');
  expect(id()).toEqual([]);
});

test('after signing out without a connection, the next account gets another token, once the old one is invalid', async () => {
  await register();
  pushPhone.offline = true;
  answer = () => Promise.reject(new Error('offline'));
  await expect(signOff()).rejects.toThrow('offline');
  await expect(register()).rejects.toThrow('SERVICE_NOT_AVAILABLE');
  expect([pushPhone.invalidated, pushPhone.phoneId, sent.length]).toEqual([0, undefined, 2]);

  pushPhone.offline = false;
  answer = () => device;
  expect([(await register()).registered, pushPhone.invalidated]).toEqual([true, 1]);
  expect(pushPhone.phoneId).toMatch(/^[\da-f-]{36}$/);
  await registration.invalidateOutdatedToken();
  expect(pushPhone.invalidated).toBe(1);
});

test('a registration that signing out overtakes is taken back once the server has made it', async () => {
  let arrive = (_device: unknown) => {};
  answer = (path) => (path === '/me/push-devices' ? new Promise((resolve) => (arrive = resolve)) : undefined);
  const registering = register().catch((error: Error) => error.message);
  await expect.poll(() => sent).toHaveLength(1);
  const signingOff = signOff();
  arrive(device);
  expect([await signingOff, await registering]).toEqual([true, 'Push 注册已取消，账号或页面已变化']);
  expect([sent.at(-1), id()]).toEqual(['DELETE /me/push-devices/d%2F1', []]);
});

test('a registration that has not been sent when the user signs out never is', async () => {
  const registering = register().catch((error: Error) => error.message);
  await signOff();
  expect([await registering, sent]).toEqual(['Push 注册已取消，账号或页面已变化', []]);
});

test('whoever signs in after an expired session gets another token, and after a signed-off one the same', async () => {
  const registerAs = (userId: string) => {
    answer = () => ({ ...device, userId });
    return registration.registerPushDevice('t', userId);
  };
  await registerAs('u1');
  await registerAs('u1');
  expect(pushPhone.invalidated).toBe(0);
  pushPhone.offline = true;
  await expect(registerAs('u2')).rejects.toThrow('SERVICE_NOT_AVAILABLE');
  expect(sent).toHaveLength(2);
  pushPhone.offline = false;
  expect([(await registerAs('u2')).registered, pushPhone.invalidated]).toEqual([true, 1]);
  await registration.unregisterPushDeviceForAccount('t', 'u2');
  expect([(await registerAs('u1')).registered, pushPhone.invalidated]).toEqual([true, 1]);
  // The phone has lost the key of its storage, and with it whose token this is.
  for (const key of stored.keys()) stored.set(key, null);
  expect([(await registerAs('u1')).registered, pushPhone.invalidated]).toEqual([true, 2]);
  // The server may have registered whom it never answered.
  answer = () => Promise.reject(new Error('offline'));
  await expect(registration.registerPushDevice('t', 'u2')).rejects.toThrow('offline');
  expect([(await registerAs('u1')).registered, pushPhone.invalidated]).toEqual([true, 4]);
});

test('a phone that has lost the key of its storage is registered at the first start that reaches the server', async () => {
  const refresh = () => registration.refreshExistingPushRegistration('t1', 'u1');
  await refresh();
  for (const key of stored.keys()) stored.set(key, null);
  answer = () => Promise.reject(new Error('offline'));
  await expect(refresh()).rejects.toThrow('offline');
  answer = () => device;
  expect((await refresh()).registered).toBe(true);
});
