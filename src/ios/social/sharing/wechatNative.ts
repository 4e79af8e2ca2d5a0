import { recordOf } from '../../../core/json';
import { nativeModules } from '../../../platform/nativeModules';

type Operation = (...values: unknown[]) => unknown;

const isOperation = (value: unknown): value is Operation => typeof value === 'function';

/** An operation of the native WeChat module. A build may lack the module, and the module any operation. */
export function wechatOperation(name: string): Operation | undefined {
  const module = nativeModules.find('ZTVWechat');
  const operation = module?.[name];
  return isOperation(operation) ? operation.bind(module) : undefined;
}

const ABSENT = { configured: false, sdkAvailable: false, installed: false, paymentsEnabled: false };

export const wechatNative = {
  configured: (): boolean => wechatOperation('configured')?.() === true,

  capabilities: async (): Promise<Record<string, unknown>> =>
    recordOf((await wechatOperation('capabilities')?.()) ?? ABSENT),

  async pay(request: unknown, attempt: unknown): Promise<unknown> {
    const pay = wechatOperation('pay');
    if (!pay) throw new Error('当前安装包未启用微信原生支付');
    return pay(request, attempt);
  },

  release: (attempt: unknown): void => void wechatOperation('release')?.(attempt),

  subscribe(listener: (event: unknown) => void): { remove: () => void } {
    const subscription = recordOf(wechatOperation('addListener')?.('onPaymentReturn', listener));
    return {
      remove() {
        if (isOperation(subscription.remove)) subscription.remove();
      },
    };
  },
};
