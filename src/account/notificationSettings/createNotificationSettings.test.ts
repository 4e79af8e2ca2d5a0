import { expect, test, vi } from 'vitest';

import { apiRequest } from '../../core/api';
import { connectSandbox } from '../../core/testing/sandbox';
import { registerPushDevice } from '../../navigation/push/pushDevice';
import { pushPhone } from '../../platform/push.node';
import { createNotificationSettings } from './createNotificationSettings';

const PUT = 'PUT /me/notification-preferences';
const GET = 'GET /me/notification-preferences';
const UNCONFIRMED = '通知设置操作结果未确认，请刷新';

async function openSettings(before?: (sandbox: ReturnType<typeof connectSandbox>) => void) {
  const sandbox = connectSandbox();
  const { chen } = sandbox.world.accounts;
  const token = await sandbox.signIn(chen);
  before?.(sandbox);
  const settings = createNotificationSettings({
    accountId: chen.id,
    token,
    request: apiRequest,
    registerDevice: registerPushDevice,
  });
  const close = settings.open();
  await vi.waitFor(() => expect(settings.getSnapshot().refreshing).toBe(false), { interval: 1 });
  return { ...sandbox, settings, close, state: settings.getSnapshot };
}

test('a switch sends its one value, and nothing else is written meanwhile', async () => {
  const { settings, state, sent } = await openSettings();
  await Promise.all([settings.update('pushEnabled', false), settings.update('course', false)]);
  expect(sent('PUT').map(({ body }) => body)).toEqual([{ pushEnabled: false }]);
  expect(state()).toMatchObject({
    preferences: { pushEnabled: false, course: true },
    message: '通知偏好已保存；关闭系统通知不影响站内动态。',
  });
  // Without its line, the rows would move under the finger.
  const next = settings.update('course', false);
  expect(state().message).not.toBe('');
  await next;
});

test.each([
  [PUT, { lost: 'after' }, '网络连接不稳定，请检查网络后重试'],
  [PUT, { change: 'course', to: true }, UNCONFIRMED],
  [PUT, { change: 'userId', to: 'another' }, UNCONFIRMED],
  [GET, { change: 'course', to: true }, UNCONFIRMED],
] as const)('%s with %j locks the switches until a refresh succeeds', async (route, fault, message) => {
  const { settings, state, sent, faults } = await openSettings();
  faults.once(route, fault);
  await settings.update('course', false);
  expect(state()).toMatchObject({ preferences: { course: true }, locked: true, message });

  faults.once(GET, { refuse: 403 });
  await settings.load();
  await settings.update('course', false);
  expect(sent('PUT')).toHaveLength(1);
  await settings.load();
  expect(state()).toMatchObject({ preferences: { course: false }, locked: false, message: '' });
});

test('the preferences of another account are not shown', async () => {
  const { state } = await openSettings(({ faults }) => faults.once(GET, { change: 'userId', to: 'another' }));
  expect(state()).toMatchObject({ preferences: null, devices: [], message: '通知设置加载失败' });
});

test('a write that was left neither locks nor says anything', async () => {
  const { settings, state, close } = await openSettings();
  const writing = settings.update('course', false);
  close();
  await writing;
  expect(state()).toMatchObject({ locked: false, message: '' });
});

test('a refused permission is explained and locks nothing; a granted one lists the phone', async () => {
  const { settings, state } = await openSettings();
  pushPhone.answerToPermissionRequest = false;
  await settings.register();
  expect(state()).toMatchObject({ locked: false, message: '通知权限未授权，可在系统设置中重新开启' });
  pushPhone.answerToPermissionRequest = true;
  await settings.register();
  expect([state().message, state().devices.length]).toEqual(['已开启当前设备的系统通知', 3]);
});

test.each([
  [null, false, '该设备已停止接收系统通知；站内动态仍会保留。'],
  [['DELETE /me/push-devices/{id}', 'active'], true, UNCONFIRMED],
  [['GET /me/push-devices', '0.active'], true, UNCONFIRMED],
] as const)(
  'a device stops only when reply and list agree (still active in %j)',
  async (fault, active, message) => {
    const { settings, state, faults } = await openSettings();
    if (fault) faults.once(fault[0], { change: fault[1], to: true });
    await settings.remove(state().devices[0]!.id);
    expect(state()).toMatchObject({ devices: [{ active }, { active: false }], locked: active, message });
  },
);
