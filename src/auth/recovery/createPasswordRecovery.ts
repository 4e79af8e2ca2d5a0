import { createViewState } from '../../core/createViewState';
import { isRecord } from '../../core/json';
import {
  recoveryChallenge,
  validRecoveryPassword,
  validRecoveryPhone,
  type OtpChallenge,
} from '../../core/recoveryRules';
import { systemClock as clock } from '../../platform/clock';
import { onForeground } from '../../platform/foreground';
import { postAuthRequest, requestOtp } from '../authRequests';
import { AGREE_FIRST } from '../legal/agreement';
import { otpFailure } from '../otpFailure';
import { createRequestSlot } from '../requestSlot';

export interface PasswordRecoveryState {
  phone: string;
  code: string;
  newPassword: string;
  confirmation: string;
  agreed: boolean;
  /** The human verification gives it, and it's good for one request. */
  verificationToken: string;
  /** The gate is made anew for each generation, and only the newest one's token counts. */
  gateGeneration: number;
  /** Held while the code and the new password are to be typed. */
  challenge: OtpChallenge | null;
  /** Until another code may be asked for. */
  secondsToWait: number;
  busy: boolean;
  message: string;
}

export type PasswordRecovery = ReturnType<typeof createPasswordRecovery>;

/** Sets a new password with the help of the phone number. It signs nobody in. */
export function createPasswordRecovery(initialPhone: string, onCompleted: () => void) {
  const { getSnapshot, subscribe, change } = createViewState<PasswordRecoveryState>({
    phone: initialPhone,
    code: '',
    newPassword: '',
    confirmation: '',
    agreed: false,
    verificationToken: '',
    gateGeneration: 0,
    challenge: null,
    secondsToWait: 0,
    busy: false,
    message: '',
  });
  const slot = createRequestSlot((busy) => change({ busy }));
  let retryAt = 0;

  const freshGate = () => ({ verificationToken: '', gateGeneration: getSnapshot().gateGeneration + 1 });

  /** Back to the first step. The phone number, the agreement and the wait for a new code stay. */
  function reset(message = ''): void {
    slot.drop();
    change({ challenge: null, code: '', newPassword: '', confirmation: '', message, ...freshGate() });
  }

  const isExpired = ({ expiresAt }: OtpChallenge) => clock.now() >= expiresAt;

  function setRetryAt(time: number): void {
    retryAt = time;
    refreshWait();
  }

  function refreshWait(): void {
    const secondsToWait = Math.max(0, Math.ceil((retryAt - clock.now()) / 1000));
    if (secondsToWait !== getSnapshot().secondsToWait) change({ secondsToWait });
  }

  /** A running request decides by its own outcome. */
  function dropExpiredChallenge(): void {
    const { challenge, busy } = getSnapshot();
    if (challenge && isExpired(challenge) && !busy) {
      reset('验证码已过期，请重新完成安全验证并获取验证码');
    }
  }

  /** Watches the clock until the screen goes, which also ends a running request. */
  function open(): () => void {
    let timer: unknown;
    const tick = () => {
      timer = clock.setTimeout(tick, 1000);
      refreshWait();
      dropExpiredChallenge();
    };
    tick();
    const stop = onForeground(dropExpiredChallenge);
    return () => {
      clock.clearTimeout(timer);
      stop();
      slot.drop();
    };
  }

  async function requestCode(): Promise<void> {
    const { phone, agreed, verificationToken } = getSnapshot();
    if (!agreed) return change({ message: AGREE_FIRST });
    if (!validRecoveryPhone(phone)) return change({ message: '请输入有效的11位手机号' });
    if (!verificationToken) return change({ message: '请先完成 ZTV 智能验证' });
    if (clock.now() < retryAt) return;
    await slot.run(
      async (signal) => {
        change({ message: '', ...freshGate() });
        const reply = await requestOtp('password_recovery', phone, verificationToken, signal);
        if (signal.aborted) return;
        const challenge = recoveryChallenge(reply, phone, clock.now());
        change({ challenge, code: '', message: '验证码已发送，请输入验证码和新密码' });
        setRetryAt(challenge.retryAt);
      },
      () => reset('验证码发送未确认，请重新完成安全验证后再试'),
    );
  }

  async function resetPassword(): Promise<void> {
    const { phone, agreed, challenge, code, newPassword, confirmation } = getSnapshot();
    if (!agreed) return change({ message: AGREE_FIRST });
    if (!challenge || challenge.phone !== phone || isExpired(challenge)) {
      return reset('验证码已失效，请重新完成安全验证并获取验证码');
    }
    if (!/^[0-9]{4}$/.test(code)) return change({ message: '请输入4位数字验证码' });
    if (!validRecoveryPassword(newPassword)) {
      return change({ message: '密码需10至128位，并包含大小写字母、数字、符号中的三类' });
    }
    if (newPassword !== confirmation) return change({ message: '两次输入的密码不一致' });
    await slot.run(
      async (signal) => {
        change({ message: '' });
        const challengeId = challenge.id;
        const reply = await postAuthRequest(
          '/auth/password/reset',
          { phoneCountryCode: '+86', phone, challengeId, code, newPassword },
          signal,
        );
        if (signal.aborted) return;
        if (!isRecord(reply) || reply.reset !== true) throw new Error('密码重置结果尚未确认');
        reset();
        onCompleted();
      },
      (error) => {
        const failure = otpFailure(error);
        if (failure === 'mistyped') change({ code: '', message: '验证码不正确，请重新输入' });
        else if (failure === 'lost') reset('验证码已失效，请重新完成安全验证并获取验证码');
        else reset('暂时无法确认重置结果。可先返回尝试新密码登录，或重新验证后再操作');
      },
    );
  }

  return {
    getSnapshot,
    subscribe,
    open,

    editPhone: (phone: string) => {
      if (phone === getSnapshot().phone) return;
      reset();
      change({ phone });
      setRetryAt(0);
    },
    edit: (fields: Partial<Pick<PasswordRecoveryState, 'code' | 'newPassword' | 'confirmation'>>) =>
      change(fields),
    agree: (agreed: boolean) => change({ agreed }),
    reset,

    /** From the gate of the given generation; an empty token withdraws the last one. */
    takeVerification: (gateGeneration: number, verificationToken: string) => {
      if (gateGeneration === getSnapshot().gateGeneration) change({ verificationToken });
    },

    requestCode,
    resetPassword,
  };
}
