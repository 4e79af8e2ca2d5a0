import type { WechatNativeInspection, WechatNativePort } from '../../../core/finance/wechatPay';
import { onForeground } from '../../../platform/foreground';

export interface WechatReadiness {
  state: 'unavailable' | 'wechat_missing' | 'wechat_unsupported' | 'ready';
  message: string;
}

export function describeAndroidWechatReadiness(inspection: WechatNativeInspection | null): WechatReadiness {
  if (!inspection) {
    return { state: 'unavailable', message: '当前版本暂不支持微信充值，你仍可查看余额和订单。' };
  }
  if (inspection.installed !== true) {
    return { state: 'wechat_missing', message: '未安装微信，请先安装微信后再试。' };
  }
  if (inspection.paymentSupported !== true) {
    return { state: 'wechat_unsupported', message: '当前微信版本不支持支付，请更新微信后再试。' };
  }
  return { state: 'ready', message: '微信已准备好，是否可充值请以页面为准。完成付款后请查看充值结果。' };
}

/** Reports how the phone's WeChat stands, now and at every return to the app. Answers what stops it. */
export function watchWechatReadiness(
  native: WechatNativePort | undefined,
  report: (message: string) => void,
): () => void {
  let newest = 0;
  async function check(): Promise<void> {
    const mine = ++newest;
    if (native) report('正在检查微信是否可用…');
    const message = await inspect(native);
    if (mine === newest) report(message);
  }
  void check();
  const stop = onForeground(() => void check());
  return () => {
    newest += 1;
    stop();
  };
}

async function inspect(native: WechatNativePort | undefined): Promise<string> {
  try {
    return describeAndroidWechatReadiness(native ? await native.inspect() : null).message;
  } catch {
    return '暂时无法检查微信，请稍后重试；不会发起支付。';
  }
}
