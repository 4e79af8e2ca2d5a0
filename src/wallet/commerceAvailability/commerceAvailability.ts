import { optionalWechatNativePort } from '../../core/finance/wechatPay';
import { allowsFinancialReleaseWrites, runtimeConfig } from '../../core/release/runtimeConfig';
import { appLifecycle } from '../../platform/appLifecycle';
import { isInForeground } from '../../platform/foreground';

/** Whether money may be moved: not known yet (or the app is in the background), yes, or no. */
export type CommerceAvailability = 'checking' | 'ready' | 'closed';

/** `ready` is what the last check found; this adds what can change between two checks. */
export function allowsAndroidCommerceWrites(ready: boolean): boolean {
  const { financialReleaseIntent, appEnvironment, apiUrl } = runtimeConfig;
  return (
    ready &&
    isInForeground() &&
    allowsFinancialReleaseWrites(financialReleaseIntent, appEnvironment, apiUrl, false)
  );
}

/** Asks the phone's WeChat now and at every return to the app. Answers the function that stops it. */
export function watchCommerceAvailability(report: (status: CommerceAvailability) => void): () => void {
  let newest = 0;
  async function check(): Promise<void> {
    const mine = ++newest;
    report('checking');
    const status = (await wechatAnswers()) ? 'ready' : 'closed';
    if (mine === newest) report(status);
  }

  void check();
  const stop = appLifecycle.onState((state) => {
    if (state === 'active') {
      void check();
    } else {
      newest += 1;
      report('checking');
    }
  });
  return () => {
    newest += 1;
    stop();
  };
}

async function wechatAnswers(): Promise<boolean> {
  try {
    const wechat = optionalWechatNativePort();
    await wechat?.inspect();
    return wechat !== null;
  } catch {
    return false;
  }
}
