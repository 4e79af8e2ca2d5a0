import { createHeldToken } from '../../auth/verification/heldToken';
import { createViewState } from '../../core/createViewState';
import type { Clock } from '../../platform/ports';
import { createIOSSecurityVerificationBridge } from './verificationBridge';
import {
  iosVerificationUrl,
  isIOSVerificationNavigation,
  parseIOSVerificationMessage,
  READY,
} from './verificationMessages';

const CONNECT_MS = 15_000;
const FIRST_HEIGHT = 76;

/** The page of one attempt. Once the attempt has ended, its functions do nothing. */
interface VerificationPage {
  verificationURL: string;
  injectedScript: string;
  onMessage: (message: { data: string; url: string }) => void;
  onFailure: () => void;
}

interface VerificationState {
  page: VerificationPage | null;
  bridgeReady: boolean;
  height: number;
  /** The sentence for a failed attempt. */
  detail: string;
}

interface VerificationNeeds {
  origin: string | null;
  clock: Clock;
  createNonce: () => string;
  onChange: (token: string) => void;
}

/** The attempts of one gate, and the token that the last one gave. */
export function createVerification({ origin, clock, createNonce, onChange }: VerificationNeeds) {
  const { getSnapshot, subscribe, change } = createViewState<VerificationState>({
    page: null,
    bridgeReady: false,
    height: FIRST_HEIGHT,
    detail: '',
  });
  const held = createHeldToken(clock);
  let loadTimer: unknown;

  function end(detail = ''): void {
    clock.clearTimeout(loadTimer);
    change({ page: null, bridgeReady: false, detail });
  }

  function withdraw(): void {
    held.drop();
    onChange('');
  }

  function fail(detail: string): void {
    end(detail);
    withdraw();
  }

  function begin(purpose: string, isCurrent: () => boolean): void {
    const nonce = createNonce();
    if (!origin || !nonce) return end('暂时无法开始验证，请重试');
    const isLive = () => isCurrent() && getSnapshot().page === page;
    const page: VerificationPage = {
      verificationURL: iosVerificationUrl(origin, purpose, nonce),
      injectedScript: createIOSSecurityVerificationBridge(origin, purpose, nonce),
      onMessage({ data, url }) {
        if (!isLive()) return;
        if (!isIOSVerificationNavigation(url, page.verificationURL))
          return fail('安全验证来源无效，请重新验证');
        const message = parseIOSVerificationMessage(data, purpose, nonce);
        if (!message) return fail('安全验证返回数据无效，请重新验证');
        if ('verificationToken' in message) {
          end();
          held.hold(message.verificationToken, message.expiresInSeconds, withdraw);
          onChange(message.verificationToken);
        } else if ('height' in message) {
          change({ height: message.height });
        } else if (message.type === READY) {
          clock.clearTimeout(loadTimer);
          change({ bridgeReady: true });
        } else {
          fail('安全验证暂未完成，请重新验证（B01）');
        }
      },
      onFailure() {
        if (isLive()) fail('安全验证连接中断，请重新连接（N01）');
      },
    };
    end();
    change({ page, height: FIRST_HEIGHT });
    loadTimer = clock.setTimeout(() => fail('安全验证连接超时，请检查网络后重试'), CONNECT_MS);
  }

  return {
    getSnapshot,
    subscribe,
    begin,
    stop: () => end(),
    withdraw,
    /** The screen has spent the token, or the gate goes. */
    forgetToken: held.drop,
    makeRoom: (height: number) => change({ height: Math.max(getSnapshot().height, Math.ceil(height)) }),
  };
}
