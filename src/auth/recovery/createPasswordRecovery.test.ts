import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { connectSandbox } from '../../core/testing/sandbox';
import { setAppState } from '../../platform/appLifecycle.node';
import { createPasswordRecovery } from './createPasswordRecovery';

const PHONE = '13800000003';
const PASSWORD = 'Shanshui 26';
const RESET = 'POST /auth/password/reset';
const UNKNOWN = '暂时无法确认重置结果。可先返回尝试新密码登录，或重新验证后再操作';

let leave = () => {};
beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  leave();
  vi.useRealTimers();
});

function open() {
  const sandbox = connectSandbox();
  const onCompleted = vi.fn();
  const recovery = createPasswordRecovery(PHONE, onCompleted);
  leave = recovery.open();
  const verifyHuman = () => {
    const token = sandbox.world.verification.issue('password_recovery');
    recovery.takeVerification(recovery.getSnapshot().gateGeneration, token);
  };
  return {
    ...sandbox,
    recovery,
    onCompleted,
    verifyHuman,
    requestCode: async () => {
      recovery.agree(true);
      verifyHuman();
      await recovery.requestCode();
      recovery.edit({ code: '0003', newPassword: PASSWORD, confirmation: PASSWORD });
    },
  };
}

type Scene = ReturnType<typeof open>;

test('the new password is set, and other phones are signed out', async () => {
  const { recovery, requestCode, onCompleted, world, log } = open();
  const { zhou } = world.accounts;
  const token = world.sessions.open(zhou);
  await requestCode();
  expect(recovery.getSnapshot()).toMatchObject({
    message: '验证码已发送，请输入验证码和新密码',
    secondsToWait: 60,
    verificationToken: '',
  });
  await recovery.resetPassword();
  expect(onCompleted).toHaveBeenCalledOnce();
  expect(zhou.password).toBe(PASSWORD);
  expect(world.sessions.accountOf(token)).toBeNull();
  expect(recovery.getSnapshot()).toMatchObject({
    newPassword: '',
    confirmation: '',
    message: '',
    busy: false,
  });
  expect(log.map(({ body }) => Object.keys(body as object))).toEqual([
    ['phoneCountryCode', 'phone', 'purpose', 'humanVerificationToken'],
    ['phoneCountryCode', 'phone', 'challengeId', 'code', 'newPassword'],
  ]);
});

test('a code is asked for only with agreement, a phone number and a verification', async () => {
  const { recovery, log } = open();
  const press = async () => {
    await recovery.requestCode();
    return recovery.getSnapshot().message;
  };
  expect(await press()).toBe('请先阅读并同意用户协议与隐私政策');
  recovery.agree(true);
  recovery.editPhone('12800000003');
  expect(await press()).toBe('请输入有效的11位手机号');
  recovery.editPhone(PHONE);
  expect(await press()).toBe('请先完成 ZTV 智能验证');
  expect(log).toEqual([]);
});

test.each<[string, (scene: Scene) => unknown, string, 'phone' | 'code']>([
  ['three digits', ({ recovery }) => recovery.edit({ code: '123' }), '请输入4位数字验证码', 'code'],
  [
    'a weak password',
    ({ recovery }) => recovery.edit({ newPassword: 'abcdefghij1' }),
    '密码需10至128位，并包含大小写字母、数字、符号中的三类',
    'code',
  ],
  ['a slip', ({ recovery }) => recovery.edit({ confirmation: 'x' }), '两次输入的密码不一致', 'code'],
  ['a wrong code', ({ recovery }) => recovery.edit({ code: '0000' }), '验证码不正确，请重新输入', 'code'],
  [
    'a lost code',
    ({ faults }) => faults.once(RESET, { refuse: 422, code: 'OTP_CONSUMED' }),
    '验证码已失效，请重新完成安全验证并获取验证码',
    'phone',
  ],
  ['a lost connection', ({ faults }) => faults.once(RESET, { lost: 'before' }), UNKNOWN, 'phone'],
  [
    'an unclear answer',
    ({ faults }) => faults.once(RESET, { change: 'reset', to: 'true' }),
    UNKNOWN,
    'phone',
  ],
])('%s leaves a sentence and a way on', async (_, prepare, message, step) => {
  const scene = open();
  await scene.requestCode();
  prepare(scene);
  await scene.recovery.resetPassword();
  expect(scene.recovery.getSnapshot()).toMatchObject({ message, busy: false });
  expect(scene.recovery.getSnapshot().challenge ? 'code' : 'phone').toBe(step);
  expect(scene.onCompleted).not.toHaveBeenCalled();

  if (step === 'phone') {
    vi.advanceTimersByTime(60_000);
    await scene.requestCode();
  }
  scene.recovery.edit({ code: '0003', newPassword: PASSWORD, confirmation: PASSWORD });
  await scene.recovery.resetPassword();
  expect(scene.onCompleted).toHaveBeenCalledOnce();
});

test.each([
  ['challengeId', 'otp-1'],
  ['expiresInSeconds', 0],
  ['retryAfterSeconds', undefined],
])('a code whose %s is %s does not count', async (field, to) => {
  const { recovery, requestCode, faults } = open();
  faults.once('POST /auth/otp/request', { change: field, to });
  await requestCode();
  expect(recovery.getSnapshot()).toMatchObject({
    challenge: null,
    message: '验证码发送未确认，请重新完成安全验证后再试',
  });
});

test('the wait for another code outlasts a reset, but not another phone number', async () => {
  const { recovery, requestCode, verifyHuman, log } = open();
  await requestCode();
  vi.advanceTimersByTime(20_000);
  recovery.reset('请重新完成安全验证后获取验证码');
  expect(recovery.getSnapshot()).toMatchObject({ secondsToWait: 40, phone: PHONE, agreed: true });
  verifyHuman();
  await recovery.requestCode();
  expect(log).toHaveLength(1);
  recovery.editPhone('13800000002');
  expect(recovery.getSnapshot().secondsToWait).toBe(0);
});

test('a code that has run out goes at the next second or return, unless a request is deciding', async () => {
  const { recovery, requestCode, faults } = open();
  const expired = { challenge: null, message: '验证码已过期，请重新完成安全验证并获取验证码' };
  await requestCode();
  vi.advanceTimersByTime(300_000);
  expect(recovery.getSnapshot()).toMatchObject(expired);

  await requestCode();
  vi.setSystemTime(Date.now() + 300_000);
  setAppState('active');
  expect(recovery.getSnapshot()).toMatchObject(expired);

  await requestCode();
  vi.advanceTimersByTime(295_000);
  faults.once(RESET, { late: 10_000 });
  const done = recovery.resetPassword();
  await vi.advanceTimersByTimeAsync(9_000);
  expect(recovery.getSnapshot().busy).toBe(true);
  await vi.advanceTimersByTimeAsync(1_000);
  await done;
  expect(recovery.getSnapshot().message).toBe('');
});
