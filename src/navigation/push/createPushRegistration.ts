import type { ApiRequest } from '../../core/request/apiClient';
import { isRecord, recordsIn } from '../../core/json';
import { PUSH_PROJECT_MISSING } from '../../core/messages/userCopy';
import { accountScopedKey } from '../../core/session/accountKeys';
import { deviceCrypto } from '../../platform/deviceCrypto';
import type { Push, PushChannel, SecureStore } from '../../platform/ports';

/** The server's record of a phone that gets an account's notifications. */
export interface PushDevice {
  id: string;
  userId: string;
  platform: 'android';
  provider: string;
  active: true;
}

export interface PushRegistrationOptions {
  signal?: AbortSignal;
  /** False once the account, the session or the screen that asked has changed. */
  isCurrent?: () => boolean;
  /** Off where the user hasn't asked for notifications just now. */
  requestPermission?: boolean;
}

export interface PushRegistrationResult {
  registered: boolean;
  /** The sentence for the user. */
  message: string;
  device?: PushDevice;
}

const channels: readonly PushChannel[] = [
  {
    id: 'transactions',
    name: '交易与退款',
    description: '支付、退款、订单和权益状态',
    importance: 'high',
    vibration: [0, 250, 150, 250],
  },
  {
    id: 'learning',
    name: '课堂与活动',
    description: '课程交付、学习提醒和活动变更',
    importance: 'default',
  },
  {
    id: 'community',
    name: '社群与内容',
    description: '社群、评论、审核和成员动态',
    importance: 'default',
  },
  {
    id: 'system',
    name: '系统公告',
    description: '平台维护、安全与重要规则变更',
    importance: 'high',
  },
  { id: 'default', name: 'Zentrova通知', importance: 'default', vibration: [0, 250, 200, 250] },
];

/** Kept until the phone's token is invalid, while the server may still send a former member's notifications. */
const OUTDATED_TOKEN = 'zentrova_push_token_outdated_v1';
/** Under its former id the phone would get the same token again, and with it the same notifications. */
const PHONE_ID = 'zentrova_push_phone_id_v1';
/** Whose notifications the phone's token may bring. Nobody can sign it off once their session has expired. */
const HOLDER = 'zentrova_push_holder_v1';
const storedId = (accountId: string) => accountScopedKey('zentrova_push_device_v1', accountId);
const ignore = () => undefined;
const refused = (message: string): PushRegistrationResult => ({ registered: false, message });

function isConfirmed(device: unknown, accountId: string, provider: string): device is PushDevice {
  return (
    isRecord(device) &&
    typeof device.id === 'string' &&
    device.id !== '' &&
    device.userId === accountId &&
    device.platform === 'android' &&
    device.provider === provider &&
    device.active === true
  );
}

export function createPushRegistration(push: Push, store: SecureStore, request: ApiRequest) {
  /** By account, the end of all that has been sent to the server and not been noted down yet. */
  const sending = new Map<string, Promise<void>>();
  /** By account, how often it has been signed off; a registration from before must not go on. */
  const signedOff = new Map<string, number>();

  let invalidating: Promise<void> | null = null;
  const markOutdated = () => store.write(OUTDATED_TOKEN, 'yes', 'whenUnlockedThisDeviceOnly');

  /** Ends the notifications of whoever left while the server couldn't be told. */
  function invalidateOutdatedToken(): Promise<void> {
    async function invalidate() {
      if (!(await store.read(OUTDATED_TOKEN))) return;
      await push.invalidateToken();
      await store.write(PHONE_ID, deviceCrypto.randomUuid(), 'whenUnlockedThisDeviceOnly');
      await store.remove(HOLDER);
      await store.remove(OUTDATED_TOKEN);
    }
    return (invalidating ??= invalidate().finally(() => (invalidating = null)));
  }

  const configureAndroidNotificationChannels = () => push.setChannels(channels);

  /**
   * The member may have stopped this phone's notifications, here or on another phone. Then only they start them again.
   * A phone that the server has merely forgotten, as it does when the push service calls its token dead, comes back.
   */
  async function isStopped(accessToken: string, accountId: string, signal?: AbortSignal): Promise<boolean> {
    const own = await store.read(storedId(accountId));
    if (!own) return false;
    const devices = recordsIn(await request('/me/push-devices', { retryCount: 0, signal }, accessToken));
    return devices.some(({ id, active }) => id === own && active === false);
  }

  async function registerPushDevice(
    accessToken: string,
    accountId: string,
    { signal, isCurrent = () => true, requestPermission = true }: PushRegistrationOptions = {},
  ): Promise<PushRegistrationResult> {
    const startedAfter = signedOff.get(accountId);
    function check(): void {
      if (!signal?.aborted && isCurrent() && signedOff.get(accountId) === startedAfter) return;
      throw new Error('Push 注册已取消，账号或页面已变化');
    }

    check();
    if (!push.isPhysicalDevice()) return refused('Push 需要在 iOS 或 Android 真机上注册');
    await configureAndroidNotificationChannels();
    check();
    let permitted = await push.permission();
    check();
    if (!permitted && requestPermission) {
      permitted = await push.requestPermission();
      check();
    }
    if (!permitted) return refused('通知权限未授权，可在系统设置中重新开启');
    const projectId = push.projectId().trim();
    if (!projectId) return refused(PUSH_PROJECT_MISSING);
    // A note that can't be read any more may name anybody.
    const holder = await store.read(HOLDER).catch(ignore);
    if (!requestPermission && holder === accountId && (await isStopped(accessToken, accountId, signal))) {
      return refused('该设备已停止接收系统通知');
    }
    check();
    if (holder !== null && holder !== accountId) {
      await markOutdated();
      // This id goes with a token that has ended. If it can't be read any more, each later start would fail on it.
      await clearLocalPushRegistration(accountId);
    }
    await invalidateOutdatedToken();
    check();
    await store.write(HOLDER, accountId, 'whenUnlockedThisDeviceOnly');
    const phoneId = (await store.read(PHONE_ID)) ?? undefined;
    check();
    const { provider, token } = await push.token(projectId, phoneId);
    check();

    const body = JSON.stringify({ platform: 'android', provider, token });
    const options = { method: 'POST', body, retryCount: 0, signal };
    const sent = request('/me/push-devices', options, accessToken).then(async (reply) => {
      if (!isConfirmed(reply, accountId, provider)) return null;
      // Before anything else: signing out can take back only what has been noted down.
      await store.write(storedId(accountId), reply.id, 'whenUnlockedThisDeviceOnly');
      return reply;
    });
    const earlier = sending.get(accountId);
    sending.set(
      accountId,
      sent.then(ignore, ignore).then(() => earlier),
    );
    const device = await sent;
    check();
    if (!device) throw new Error('Push 设备注册目标状态未确认');
    return { registered: true, message: 'Push 设备注册成功', device };
  }

  /** For a phone that has the permission already; never shows the system's question. */
  const refreshExistingPushRegistration = (
    accessToken: string,
    accountId: string,
    options: Omit<PushRegistrationOptions, 'requestPermission'> = {},
  ) => registerPushDevice(accessToken, accountId, { ...options, requestPermission: false });

  /** True when a device was signed off, false when none was known. */
  async function unregisterPushDeviceForAccount(accessToken: string, accountId: string): Promise<boolean> {
    signedOff.set(accountId, (signedOff.get(accountId) ?? 0) + 1);
    await sending.get(accountId);
    const id = await store.read(storedId(accountId));
    if (!id) return false;
    try {
      const options = { method: 'DELETE', retryCount: 0, suppressSessionExpiry: true };
      await request(`/me/push-devices/${encodeURIComponent(id)}`, options, accessToken);
      await store.remove(HOLDER);
    } catch (error) {
      await markOutdated();
      invalidateOutdatedToken().catch(ignore);
      throw error;
    } finally {
      await clearLocalPushRegistration(accountId);
    }
    return true;
  }

  const clearLocalPushRegistration = (accountId: string) => store.remove(storedId(accountId));

  return {
    configureAndroidNotificationChannels,
    registerPushDevice,
    refreshExistingPushRegistration,
    unregisterPushDeviceForAccount,
    clearLocalPushRegistration,
    invalidateOutdatedToken,
  };
}
