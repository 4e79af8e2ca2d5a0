import { createViewState } from '../../core/createViewState';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { clearCurrentCommunityId, saveAccessToken } from '../../core/session/sessionStorage';
import { appLifecycle } from '../../platform/appLifecycle';
import { isInForeground } from '../../platform/foreground';
import { AGREE_FIRST } from '../legal/agreement';
import { otpFailure } from '../otpFailure';
import { createRequestSlot } from '../requestSlot';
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
  /** The human verification gives it, and it's good for one request. */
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
  const { getSnapshot, subscribe, change } = createViewState<SignInState>({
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
  });
  const slot = createRequestSlot((busy) => change({ busy }));

  function beginLease(next: Partial<SignInState> = {}): void {
    slot.drop();
    const lease = getSnapshot().lease + 1;
    change({ challenge: null, code: '', verificationToken: '', lease, ...next });
  }

  async function send(
    label: string,
    request: (signal: AbortSignal) => Promise<void>,
    onFailure?: (error: unknown) => void,
  ): Promise<void> {
    if (!isInForeground()) return;
    await slot.run(request, (error) => {
      onFailure?.(error);
      change({ message: mobileErrorMessage(error, label) });
    });
  }

  /** The phone keeps a token only for a sign-in that still counts when it is stored. */
  async function finishLogin(signedIn: SignedIn, signal: AbortSignal): Promise<void> {
    if (signal.aborted) return;
    await clearCurrentCommunityId(signedIn.user.id);
    if (signal.aborted) return;
    const isStored = await saveAccessToken(signedIn.accessToken, () => !signal.aborted);
    if (isStored && !signal.aborted) onAuthenticated(signedIn);
  }

  /** Follows the app's state until the screen goes, which also ends a running request. */
  function open(): () => void {
    const stop = appLifecycle.onState(() => beginLease());
    return () => {
      stop();
      slot.drop();
    };
  }

  async function requestCode(): Promise<void> {
    const { phone, agreed, verificationToken } = getSnapshot();
    if (!agreed) return change({ message: AGREE_FIRST });
    if (!verificationToken) return change({ message: '请先完成人机验证' });
    await send('验证码发送失败', async (signal) => {
      change({ message: '', verificationToken: '' });
      const challenge = await requestSignInCode(phone, verificationToken, signal);
      if (signal.aborted) return;
      const { developmentCode: code } = challenge;
      const message = code ? `开发验证码已自动填入：${code}` : '验证码已发送';
      change({ challenge, message, ...(code && { code }) });
    });
  }

  async function verify(): Promise<void> {
    const { phone, nickname, agreed, challenge, code } = getSnapshot();
    if (!challenge) return;
    if (!agreed) return change({ message: AGREE_FIRST });
    const entry = { phone, challengeId: challenge.challengeId, code, nickname };
    await send(
      '登录失败',
      async (signal) => {
        change({ message: '' });
        await finishLogin(await verifySignInCode(entry, signal), signal);
      },
      (error) => {
        if (otpFailure(error) === 'lost') change({ challenge: null, code: '', verificationToken: '' });
      },
    );
  }

  async function loginWithPassword(): Promise<void> {
    const { passportCode, password, agreed, verificationToken } = getSnapshot();
    if (!agreed) return change({ message: AGREE_FIRST });
    if (!verificationToken) return change({ message: '请先完成 ZTV 智能验证' });
    const entry = { passportCode, password, humanVerificationToken: verificationToken };
    await send('密码登录失败', async (signal) => {
      change({ message: '', verificationToken: '' });
      await finishLogin(await signInWithPassword(entry, signal), signal);
    });
  }

  return {
    getSnapshot,
    subscribe,
    open,

    editPhone: (phone: string) => {
      if (phone !== getSnapshot().phone) beginLease({ phone });
    },
    editPassportCode: (text: string) => {
      const passportCode = text.toUpperCase();
      if (passportCode !== getSnapshot().passportCode) beginLease({ passportCode });
    },
    agree: (agreed: boolean) => {
      if (agreed !== getSnapshot().agreed) beginLease({ agreed });
    },
    edit: (fields: Partial<Pick<SignInState, 'nickname' | 'password' | 'code'>>) => change(fields),
    showMessage: (message: string) => change({ message }),

    /** From the gate of the given lease; an empty token withdraws the last one. */
    takeVerification: (lease: number, verificationToken: string) => {
      if (lease === getSnapshot().lease && isInForeground()) change({ verificationToken });
    },
    switchMode: (mode: SignInMode, message = '') => beginLease({ mode, password: '', message }),
    changePhone: () => beginLease(),

    requestCode,
    verify,
    loginWithPassword,
  };
}
