import { createViewState } from '../../core/createViewState';
import { createLatestRequest } from '../../core/currentness/createLatestRequest';
import { isOneOf } from '../../core/json';
import { userFacingError } from '../../core/messages/userFacing';
import { fieldsOf } from '../../core/request/apiError';
import { type ClientContext, scopedRequest } from '../../core/request/scopedRequest';
import type { User } from '../../navigation/user';
import { verifyCredentialReceipt, verifyCredentialUser } from './credentialReplies';

interface Passwords {
  currentPassword: string;
  password: string;
}

interface PasswordFormState extends Passwords {
  saving: boolean;
  /** A change may have happened. No password is sent again on a guess. */
  locked: boolean;
  notice: string;
}

/** How far a change has come: the same failure means something else at each step. */
type Step = 'checking' | 'writing' | 'confirming';

const EMPTY: Passwords = { currentPassword: '', password: '' };
const REFUSALS = [400, 401, 403, 422];

/** Sets a first password or changes it, between two reads of the account. */
export function createPasswordForm(options: ClientContext & { onUserUpdated: (user: User) => void }) {
  const { token, request, isCurrent } = options;
  const { getSnapshot, subscribe, change } = createViewState<PasswordFormState>({
    ...EMPTY,
    saving: false,
    locked: false,
    notice: '',
  });
  const saves = createLatestRequest();
  const check = () => {
    if (!isCurrent()) throw new Error('本次操作已停止');
  };
  const isOpen = () => isCurrent() && !getSnapshot().saving && !getSnapshot().locked;

  function fail(failure: unknown, step: Step): void {
    const { status } = fieldsOf(failure);
    if (step === 'confirming' || (step === 'writing' && !isOneOf(REFUSALS, status))) {
      const notice = '密码修改结果尚未确认，请勿重复修改；退出后用短信或新密码重新登录核验';
      change({ ...EMPTY, locked: true, notice });
    } else if (step === 'writing' && status === 401) {
      change({ notice: '密码校验未通过或登录已失效，请核对当前密码或重新登录。' });
    } else {
      change({ notice: userFacingError(failure, '登录凭证保存失败', { operation: 'write' }) });
      if (status === 401) options.onSessionExpired?.();
    }
  }

  async function save(user: User): Promise<void> {
    if (!isOpen()) return;
    const { password, currentPassword } = getSnapshot();
    const body = JSON.stringify(user.passwordConfigured ? { password, currentPassword } : { password });
    const once = { retryCount: 0, suppressSessionExpiry: true, signal: saves.begin() };
    const send = scopedRequest({ request, token, check }, once);
    const readAccount = () => send('/auth/me', { cache: 'no-store' });

    let step: Step = 'checking';
    change({ saving: true, notice: '' });
    try {
      verifyCredentialUser(await readAccount(), user);
      step = 'writing';
      verifyCredentialReceipt(await send('/auth/password/setup', { method: 'POST', body }), user);
      step = 'confirming';
      options.onUserUpdated(verifyCredentialUser(await readAccount(), { ...user, passwordConfigured: true }));
      change({ ...EMPTY, notice: '密码已安全更新，其他设备登录已退出' });
    } catch (failure) {
      if (isCurrent()) fail(failure, step);
    } finally {
      change({ saving: false });
    }
  }

  return {
    getSnapshot,
    subscribe,
    open: () => saves.abort,
    save,
    type(typed: Partial<Passwords>): void {
      if (isOpen()) change(typed);
    },
    discard: (): void => change(EMPTY),
  };
}
