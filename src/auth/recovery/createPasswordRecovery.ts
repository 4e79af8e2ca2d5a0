import { isRecord } from '../../core/json';
import {
  recoveryChallenge,
  validRecoveryPassword,
  validRecoveryPhone,
  type OtpChallenge,
} from '../../core/recoveryRules';
import { appLifecycle } from '../../platform/appLifecycle';
import { createListeners } from '../../platform/listeners';
import type { Clock } from '../../platform/ports';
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
  /** Of the human verification; good for one request. */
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
export function createPasswordRecovery(initialPhone: string, clock: Clock, onCompleted: () => void) {
  let state: PasswordRecoveryState = {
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
  };
  let retryAt = 0;
  const listeners = createListeners<PasswordRecoveryState>();
  const slot = createRequestSlot((busy) => update({ busy }));

  function update(change: Partial<PasswordRecoveryState>): void {
    state = { ...state, ...change };
    listeners.emit(state);
  }

  const freshGate = () => ({ verificationToken: '', gateGeneration: state.gateGeneration + 1 });

  /** Back to the first step. The phone number, the agreement and the wait for a new code stay. */
  function reset(message = ''): void {
    slot.drop();
    update({ challenge: null, code: '', newPassword: '', confirmation: '', message, ...freshGate() });
  }

  const isExpired = ({ expiresAt }: OtpChallenge) => clock.now() >= expiresAt;

  function setRetryAt(time: number): void {
    retryAt = time;
    refreshWait();
  }

  function refreshWait(): void {
    const secondsToWait = Math.max(0, Math.ceil((retryAt - clock.now()) / 1000));
    if (secondsToWait !== state.secondsToWait) update({ secondsToWait });
  }

  /** A running request decides by its own outcome. */
  function dropExpiredChallenge(): void {
    if (state.challenge && isExpired(state.challenge) && !slot.isBusy()) {
      reset('验证码已过期，请重新完成安全验证并获取验证码');
    }
  }

  /** Watches the clock until the screen goes, which also ends a running request. */
  function connect(): () => void {
    let timer: unknown;
    const tick = () => {
      timer = clock.setTimeout(tick, 1000);
      refreshWait();
      dropExpiredChallenge();
    };
    tick();
    const stop = appLifecycle.onState((appState) => {
      if (appState === 'active') dropExpiredChallenge();
    });
    return () => {
      clock.clearTimeout(timer);
      stop();
      slot.drop();
    };
  }

  async function requestCode(): Promise<void> {
    const { phone, agreed, verificationToken } = state;
    if (!agreed) return update({ message: AGREE_FIRST });
    if (!validRecoveryPhone(phone)) return update({ message: '请输入有效的11位手机号' });
    if (!verificationToken) return update({ message: '请先完成 ZTV 智能验证' });
    if (clock.now() < retryAt) return;
    await slot.run(
      async ({ signal, isCurrent }) => {
        update({ message: '', ...freshGate() });
        const reply = await requestOtp('password_recovery', phone, verificationToken, signal);
        if (!isCurrent()) return;
        const challenge = recoveryChallenge(reply, phone, clock.now());
        update({ challenge, code: '', message: '验证码已发送，请输入验证码和新密码' });
        setRetryAt(challenge.retryAt);
      },
      () => reset('验证码发送未确认，请重新完成安全验证后再试'),
    );
  }

  async function resetPassword(): Promise<void> {
    const { phone, agreed, challenge, code, newPassword, confirmation } = state;
    if (!agreed) return update({ message: AGREE_FIRST });
    if (!challenge || challenge.phone !== phone || isExpired(challenge)) {
      return reset('验证码已失效，请重新完成安全验证并获取验证码');
    }
    if (!/^[0-9]{4}$/.test(code)) return update({ message: '请输入4位数字验证码' });
    if (!validRecoveryPassword(newPassword)) {
      return update({ message: '密码需10至128位，并包含大小写字母、数字、符号中的三类' });
    }
    if (newPassword !== confirmation) return update({ message: '两次输入的密码不一致' });
    await slot.run(
      async ({ signal, isCurrent }) => {
        update({ message: '' });
        const challengeId = challenge.id;
        const reply = await postAuthRequest(
          '/auth/password/reset',
          { phoneCountryCode: '+86', phone, challengeId, code, newPassword },
          signal,
        );
        if (!isCurrent()) return;
        if (!isRecord(reply) || reply.reset !== true) throw new Error('密码重置结果尚未确认');
        reset();
        onCompleted();
      },
      (error) => {
        const failure = otpFailure(error);
        if (failure === 'mistyped') update({ code: '', message: '验证码不正确，请重新输入' });
        else if (failure === 'lost') reset('验证码已失效，请重新完成安全验证并获取验证码');
        else reset('暂时无法确认重置结果。可先返回尝试新密码登录，或重新验证后再操作');
      },
    );
  }

  return {
    state: () => state,
    subscribe: listeners.add,
    connect,

    editPhone: (phone: string) => {
      if (phone === state.phone) return;
      reset();
      update({ phone });
      setRetryAt(0);
    },
    edit: (fields: Partial<Pick<PasswordRecoveryState, 'code' | 'newPassword' | 'confirmation'>>) =>
      update(fields),
    agree: (agreed: boolean) => update({ agreed }),
    reset,

    /** From the gate of the given generation; an empty token withdraws the last one. */
    takeVerification: (gateGeneration: number, verificationToken: string) => {
      if (gateGeneration === state.gateGeneration) update({ verificationToken });
    },

    requestCode,
    resetPassword,
  };
}
