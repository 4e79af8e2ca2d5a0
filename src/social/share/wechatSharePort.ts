import { isRecord } from '../../core/json';
import { nativeModules } from '../../platform/nativeModules';
import type { PublicShareCard } from './publicWechatCard';

/** A chat, or the member's moments. */
export type WechatScene = 'session' | 'timeline';

export interface WechatShareRequest extends PublicShareCard {
  transaction: string;
  scene: WechatScene;
}

export interface WechatSharePort {
  inspect(): Promise<unknown>;
  send(request: WechatShareRequest): Promise<unknown>;
  clear(transaction: string): unknown;
  subscribe(listener: (event: unknown) => void): () => void;
}

type Operation = (...values: unknown[]) => unknown;

/** WeChat's sharing on this phone; nothing where the app was built without it. */
export function optionalWechatSharePort(): WechatSharePort | undefined {
  const module = nativeModules.find('ZtvWechatAppPay');
  const names = ['inspectSharing', 'shareWebpage', 'clearShare'] as const;
  if (!module || !names.every((name) => typeof module[name] === 'function')) return undefined;
  const call = async (name: (typeof names)[number], ...values: unknown[]) =>
    (module[name] as Operation)(...values);
  return {
    inspect: () => call('inspectSharing'),
    send: (request) => call('shareWebpage', request),
    clear: (transaction) => call('clearShare', transaction),
    subscribe: (listener) => nativeModules.onEvent('ztvWechatShareReturn', listener),
  };
}

export const wechatShareUnavailable = '微信分享暂不可用，请稍后再试。';

const matches = (pattern: RegExp, value: unknown) => typeof value === 'string' && pattern.test(value);

/** The sentence that says why nothing can be shared there; null when it can. */
export function wechatShareReadiness(report: unknown, scene: WechatScene): string | null {
  if (!isRecord(report)) return wechatShareUnavailable;
  const { binding } = report;
  const isReady =
    report.ready === true &&
    report.callbackVerified === true &&
    isRecord(binding) &&
    binding.packageName === 'com.zentrova.community' &&
    matches(/^wx[0-9a-f]{16}$/, binding.appId) &&
    matches(/^[0-9a-f]{64}$/i, binding.certificateSha256) &&
    matches(/^[0-9a-f]{32}$/i, binding.wechatSignatureMd5);
  if (!isReady) return wechatShareUnavailable;
  if (report.installed !== true) return '未安装微信，无法分享到微信。';
  const isSupported =
    report.sessionSupported === true && (scene === 'session' || report.timelineSupported === true);
  return isSupported ? null : '当前微信版本不支持此分享方式，请更新微信后重试。';
}
