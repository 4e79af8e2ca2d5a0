import { afterEach, expect, test, vi } from 'vitest';

import { loadAccessToken } from '../../core/session/sessionStorage';
import { connectSandbox } from '../../core/testing/sandbox';
import { setAppState } from '../../platform/appLifecycle.node';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { createSignIn } from './createSignIn';

const PHONE = '13800000001';
const PASS_CODE = 'ztv100001';
const PASSWORD = 'Zhuzi-2026';

let leave = () => {};
afterEach(() => {
  leave();
  setAppState('active');
  setSecureStore(createMemoryStore());
});

function open() {
  let minutesLater = 0;
  const sandbox = connectSandbox({ now: () => Date.now() + minutesLater * 60_000 });
  const { issue } = sandbox.world.verification;
  const onAuthenticated = vi.fn();
  const signIn = createSignIn('', onAuthenticated);
  leave = signIn.open();
  return {
    ...sandbox,
    signIn,
    onAuthenticated,
    letMinutesPass: (minutes: number) => (minutesLater += minutes),
    requestCode: async (phone = PHONE) => {
      signIn.editPhone(phone);
      signIn.agree(true);
      signIn.takeVerification(signIn.getSnapshot().lease, issue('sms_login'));
      await signIn.requestCode();
    },
    loginWithPassword: async (password = PASSWORD) => {
      signIn.switchMode('password');
      signIn.editPassportCode(PASS_CODE);
      signIn.edit({ password });
      signIn.agree(true);
      signIn.takeVerification(signIn.getSnapshot().lease, issue('passport_password_login'));
      await signIn.loginWithPassword();
    },
  };
}

test('a newcomer registers with a code, and is handed over once the token is stored', async () => {
  const { signIn, requestCode, onAuthenticated, log } = open();
  signIn.edit({ nickname: ' 阿青 ' });
  await requestCode('13900001234');
  expect(signIn.getSnapshot()).toMatchObject({
    code: '1234',
    message: '开发验证码已自动填入：1234',
    verificationToken: '',
    busy: false,
  });
  await signIn.verify();
  const accessToken = await loadAccessToken();
  const user = expect.objectContaining({ nickname: '阿青', phoneMasked: '139****1234' });
  expect(onAuthenticated).toHaveBeenCalledExactlyOnceWith({ accessToken, user });
  expect(log.map(({ body }) => Object.keys(body as object).join(' '))).toEqual([
    'phoneCountryCode phone purpose humanVerificationToken',
    'phoneCountryCode phone challengeId code nickname' +
      ' legalBundleVersion legalBundleSha256 termsAccepted privacyAcknowledged clientPlatform',
  ]);
});

test('a member signs in with pass code and password', async () => {
  const { loginWithPassword, onAuthenticated, world } = open();
  await loginWithPassword();
  expect(onAuthenticated.mock.lastCall?.[0]).toMatchObject({ user: { id: world.accounts.lin.id } });
});

test('nothing is sent without agreement and verification', async () => {
  const { signIn, log } = open();
  const messageAfter = async (press: () => Promise<void>) => {
    await press();
    return signIn.getSnapshot().message;
  };
  expect(await messageAfter(signIn.requestCode)).toBe('请先阅读并同意用户协议与隐私政策');
  expect(await messageAfter(signIn.loginWithPassword)).toBe('请先阅读并同意用户协议与隐私政策');
  signIn.agree(true);
  expect(await messageAfter(signIn.requestCode)).toBe('请先完成人机验证');
  expect(await messageAfter(signIn.loginWithPassword)).toBe('请先完成 ZTV 智能验证');
  expect(log).toEqual([]);
});

type Scene = ReturnType<typeof open>;
const VERIFY = 'POST /auth/otp/verify';
const typeWrongCode = async ({ signIn }: Scene) => {
  signIn.edit({ code: '0000' });
  await signIn.verify();
};

test.each<[string, (scene: Scene) => unknown, string, 'phone' | 'code']>([
  ['a wrong code', typeWrongCode, '验证码不正确，请重新输入', 'code'],
  [
    'too many wrong codes',
    async (scene) => {
      for (let i = 0; i < 6; i++) await typeWrongCode(scene);
    },
    '验证码尝试次数过多，请重新获取',
    'phone',
  ],
  [
    'a code that came too late',
    async ({ letMinutesPass, signIn }) => {
      letMinutesPass(5);
      await signIn.verify();
    },
    '验证码已过期，请重新获取',
    'phone',
  ],
  [
    'a code that was used, though its answer got lost',
    async ({ faults, signIn }) => {
      faults.once(VERIFY, { lost: 'after' });
      await signIn.verify();
      expect(signIn.getSnapshot().message).toBe('暂时无法确认操作结果，请刷新查看，先不要重复提交');
      await signIn.verify();
    },
    '验证码已使用，请重新获取',
    'phone',
  ],
  [
    'a reply without a token',
    async ({ faults, signIn }) => {
      faults.once(VERIFY, { change: 'accessToken', to: '' });
      await signIn.verify();
    },
    '暂时无法加载，请稍后刷新重试',
    'code',
  ],
  [
    'an agreement to other texts',
    async ({ faults, signIn }) => {
      faults.once(VERIFY, { refuse: 422, code: 'LEGAL_ACCEPTANCE_REQUIRED' });
      await signIn.verify();
    },
    '信息未能提交，请检查填写内容后再试',
    'code',
  ],
])('%s leaves a sentence and a way on', async (_, act, message, step) => {
  const scene = open();
  await scene.requestCode();
  await act(scene);
  const { challenge, code, ...state } = scene.signIn.getSnapshot();
  expect(state).toMatchObject({ message, busy: false });
  expect(challenge ? 'code' : 'phone').toBe(step);
  if (step === 'phone') expect(code).toBe('');
  expect(scene.onAuthenticated).not.toHaveBeenCalled();
  expect(await loadAccessToken()).toBeNull();

  await scene.requestCode();
  await scene.signIn.verify();
  expect(scene.onAuthenticated).toHaveBeenCalledOnce();
});

test('a code request or a password login that fails says so, and needs a new verification', async () => {
  const { signIn, requestCode, loginWithPassword, faults } = open();
  faults.once('POST /auth/otp/request', { answer: '{}' });
  await requestCode();
  expect(signIn.getSnapshot()).toMatchObject({
    message: '暂时无法确认操作结果，请刷新查看，先不要重复提交',
    challenge: null,
    verificationToken: '',
  });
  await loginWithPassword('Zhuzi-2025');
  expect(signIn.getSnapshot()).toMatchObject({
    message: '信息未能提交，请检查填写内容后再试',
    password: 'Zhuzi-2025',
    verificationToken: '',
  });
});

test('a verification and a code belong to what was on the screen when they were asked for', async () => {
  const { signIn, requestCode } = open();
  const changes = {
    'another phone number': () => signIn.editPhone('13800000002'),
    'another pass code': () => signIn.editPassportCode('ZTV9'),
    'the agreement withdrawn': () => signIn.agree(false),
    'the same tab again': () => signIn.switchMode('sms'),
    'the wish for another number': signIn.changePhone,
    'a look at another app': () => setAppState('background'),
  };
  for (const [name, change] of Object.entries(changes)) {
    setAppState('active');
    await requestCode();
    const { lease } = signIn.getSnapshot();
    change();
    signIn.takeVerification(lease, 'late');
    expect(signIn.getSnapshot(), name).toMatchObject({ challenge: null, code: '', verificationToken: '' });
    expect(signIn.getSnapshot().lease, name).toBeGreaterThan(lease);
  }
  setAppState('active');
  signIn.takeVerification(signIn.getSnapshot().lease, 'held');
  signIn.edit({ nickname: '阿青', password: 'x' });
  signIn.editPhone(signIn.getSnapshot().phone);
  expect(signIn.getSnapshot().verificationToken).toBe('held');
});

test('who leaves the app during a sign-in finds nobody signed in', async () => {
  const { signIn, requestCode, onAuthenticated, faults, log } = open();
  await requestCode();
  faults.once(VERIFY, { late: 60_000 });
  const verified = signIn.verify();
  await vi.waitFor(() => expect(log).toHaveLength(2));
  expect(signIn.getSnapshot().busy).toBe(true);
  setAppState('background');
  await verified;
  expect(signIn.getSnapshot()).toMatchObject({ busy: false, message: '', challenge: null });

  setAppState('active');
  await requestCode();
  const store = createMemoryStore();
  setSecureStore({
    ...store,
    async write(...entry) {
      await store.write(...entry);
      setAppState('background');
    },
  });
  await signIn.verify();
  expect(await loadAccessToken()).toBeNull();
  expect(onAuthenticated).not.toHaveBeenCalled();
});
