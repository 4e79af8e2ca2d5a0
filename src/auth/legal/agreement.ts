import { PRODUCTION_WEB_ORIGIN } from '../../core/settings';
import { links } from '../../platform/links';

export const AGREE_FIRST = '请先阅读并同意用户协议与隐私政策';

/** Shows the agreement and the privacy policy in the phone's browser. */
export function openAgreement(): void {
  // On a phone without a browser nothing opens, and nothing tells so.
  links.open(`${PRODUCTION_WEB_ORIGIN}/legal/privacy`).catch(() => undefined);
}
