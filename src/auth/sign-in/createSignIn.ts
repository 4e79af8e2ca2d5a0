import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { clearCurrentCommunityId, saveAccessToken } from '../../core/session/sessionStorage';
import { appLifecycle } from '../../platform/appLifecycle';
import { createListeners } from '../../platform/listeners';
import { AGREE_FIRST } from '../legal/agreement';
import { otpFailure } from '../otpFailure';
import { createRequestSlot, type SlotRequest } from '../requestSlot';
import {
  requestSignInCode,
  signInWithPassword,
  verifySignInCode,
  type CodeChallenge,
  type SignedIn,
} from './signInRequests';

export type SignInMode = 'sms' | 'password' | 'reset';

export interface SignInState {
  mode: SignInMode;
  phone: string;
  nickname: string;
  passportCode: string;
  password: string;
  agreed: boolean;
  /** Held while the code is to be typed. */
  challenge: CodeChallenge | null;
  code: string;
  /** Of the human verification; good for one request. */
  verificationToken: string;
  busy: boolean;
  message: string;
  /**
   * A verification belongs to one phone number or pass code, one mode, one state of the agreement and one
   * stay in the app. When any of these changes, a new lease begins and everything bound to the old one ends.
   */
  lease: number;
}

export type SignIn = ReturnType<typeof createSignIn>;

/** Everything that the sign-in screen does and shows. */
export function createSignIn(initialMessage: string, onAuthenticated: (signedIn: SignedIn) => void) {
  let state: SignInState = {
    mode: 'sms',
    phone: '',
    nickname: '',
    passportCode: '',
    password: '',
    agreed: false,
    challenge: null,
    code: '',
    verificationToken: '',
    busy: false,
    message: initialMessage,
    lease: 0,
  };
  let inForeground = !['background', 'inactive'].includes(appLifecycle.state() ?? '');
  const listeners = createListeners<SignInState>();
  const slot = createRequestSlot((busy) => update({ busy }));

  function update(change: Partial<SignInState>): void {
    state = { ...state, ...change };
    listeners.emit(state);
  }

  function beginLease(change: Partial<SignInState> = {}): void {
    slot.drop();
    update({ challenge: null, code: '', verificationToken: '', lease: state.lease + 1, ...change });
  }

  async function send(
    label: string,
    request: (request: SlotRequest) => Promise<void>,
    onFailure?: (error: unknown) => void,
  ): Promise<void> {
    if (!inForeground) return;
    await slot.run(request, (error) => {
      onFailure?.(error);
      update({ message: mobileErrorMessage(error, label) });
    });
  }

  /** The phone keeps a token only for a sign-in that still counts when it is stored. */
  async function finishLogin(signedIn: SignedIn, isCurrent: () => boolean): Promise<void> {
    if (!isCurrent()) return;
    await clearCurrentCommunityId(signedIn.user.id);
    if (!isCurrent()) return;
    if ((await saveAccessToken(signedIn.accessToken, isCurrent)) && isCurrent()) onAuthenticated(signedIn);
  }

  /** Follows the app's state until the screen goes, which also ends a running request. */
  function connect(): () => void {
    const stop = appLifecycle.onState((appState) => {
      inForeground = appState === 'active';
      beginLease();
    });
    return () => {
      stop();
      slot.drop();
    };
  }

  async function requestCode(): Promise<void> {
    const { phone, agreed, verificationToken } = state;
    if (!agreed) return update({ message: AGREE_FIRST });
    if (!verificationToken) return update({ message: '请先完成人机验证' });
    await send('验证码发送失败', async ({ signal, isCurrent }) => {
      update({ message: '', verificationToken: '' });
      const challenge = await requestSignInCode(phone, verificationToken, signal);
      if (!isCurrent()) return;
      const { developmentCode: code } = challenge;
      const message = code ? `开发验证码已自动填入：${code}` : '验证码已发送';
      update({ challenge, message, ...(code && { code }) });
    });
  }

  async function verify(): Promise<void> {
    const { phone, nickname, agreed, challenge, code } = state;
    if (!challenge) return;
    if (!agreed) return update({ message: AGREE_FIRST });
    const entry = { phone, challengeId: challenge.challengeId, code, nickname };
    await send(
      '登录失败',
      async ({ signal, isCurrent }) => {
        update({ message: '' });
        await finishLogin(await verifySignInCode(entry, signal), isCurrent);
      },
      (error) => {
        if (otpFailure(error) === 'lost') update({ challenge: null, code: '', verificationToken: '' });
      },
    );
  }

  async function loginWithPassword(): Promise<void> {
    const { passportCode, password, agreed, verificationToken } = state;
    if (!agreed) return update({ message: AGREE_FIRST });
    if (!verificationToken) return update({ message: '请先完成 ZTV 智能验证' });
    const entry = { passportCode, password, humanVerificationToken: verificationToken };
    await send('密码登录失败', async ({ signal, isCurrent }) => {
      update({ message: '', verificationToken: '' });
      await finishLogin(await signInWithPassword(entry, signal), isCurrent);
    });
  }

  return {
    state: () => state,
    subscribe: listeners.add,
    connect,

    editPhone: (phone: string) => {
      if (phone !== state.phone) beginLease({ phone });
    },
    editPassportCode: (text: string) => {
      const passportCode = text.toUpperCase();
      if (passportCode !== state.passportCode) beginLease({ passportCode });
    },
    agree: (agreed: boolean) => {
      if (agreed !== state.agreed) beginLease({ agreed });
    },
    edit: (fields: Partial<Pick<SignInState, 'nickname' | 'password' | 'code'>>) => update(fields),
    showMessage: (message: string) => update({ message }),

    /** From the gate of the given lease; an empty token withdraws the last one. */
    takeVerification: (lease: number, verificationToken: string) => {
      if (lease === state.lease && inForeground) update({ verificationToken });
    },
    switchMode: (mode: SignInMode, message = '') => beginLease({ mode, password: '', message }),
    changePhone: () => beginLease(),

    requestCode,
    verify,
    loginWithPassword,
  };
}
