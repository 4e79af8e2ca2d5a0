/*
 * Writes the verification page as a single HTML text with its configuration, widget and script
 * inside. The request and the server's endpoint are combined into one config object, which is then
 * set into the page as a script constant. The request's nonce serves twice: it marks the messages
 * and it lets the inline script past the content policy.
 */
import { scriptJson } from '../../core/scriptJson';
import {
  CAP_LEGACY_WIDGET_SHA256,
  CAP_LEGACY_WIDGET_SOURCE,
  CAP_LEGACY_WIDGET_UPSTREAM_SHA256,
} from './capLegacyWidget.generated';
import { PAGE_CHANNEL } from './pageProtocol';
import { VERIFICATION_PAGE_SCRIPT } from './verificationPage.generated';
import { isCapEndpointOf, type CapEndpoint, type HumanVerificationRequest } from './verificationRequest';

export interface VerificationPageConfig {
  channel: string;
  nonce: string;
  purpose: string;
  baseUrl: string;
  origin: string;
  endpoint: string;
  siteKey: string;
  nativeCompute: boolean;
  assetRoot: string;
  integrity: string;
  bundledWidgetSha256: string;
  bundledWidgetSource: string;
}

export interface PageColours {
  background: string;
  text: string;
}

const PAPER: PageColours = { background: '#fffdf8', text: '#5f5a50' };

/** The whole verification page as one text, for a web view that opens it under the request's address. */
export function createAndroidHumanVerificationDocument(
  request: HumanVerificationRequest,
  cap: CapEndpoint,
  nativeCompute = false,
  colours = PAPER,
): string {
  // An endpoint that does not belong to the request's origin, such as one with a '?' at its end,
  // throws here. The attempt that asked for the document reports this as a failed configuration.
  if (!isCapEndpointOf(request.baseOrigin, cap)) throw new Error('ZTV_ANDROID_VERIFICATION_CONFIG_INVALID');
  const config = {
    channel: PAGE_CHANNEL,
    nonce: request.nonce,
    purpose: request.purpose,
    baseUrl: request.baseUrl,
    origin: request.baseOrigin,
    endpoint: cap.endpoint,
    siteKey: cap.siteKey,
    nativeCompute,
    assetRoot: `${request.baseOrigin}/cap-assets/`,
    integrity: `sha256-${base64OfHex(CAP_LEGACY_WIDGET_UPSTREAM_SHA256)}`,
    bundledWidgetSha256: CAP_LEGACY_WIDGET_SHA256,
    bundledWidgetSource: CAP_LEGACY_WIDGET_SOURCE,
  };
  return verificationPageDocument(config, colours);
}

export function verificationPageDocument(
  config: VerificationPageConfig,
  { background, text }: PageColours = PAPER,
): string {
  const { nonce, origin } = config;
  // Everything is forbidden first and then opened one by one: scripts with this nonce or from the
  // origin, connections to the origin alone, workers from blobs. A resource of a new kind needs
  // its own entry or the browser blocks it.
  const policy = [
    "default-src 'none'",
    "base-uri 'none'",
    "object-src 'none'",
    "frame-src 'none'",
    "form-action 'none'",
    `script-src 'nonce-${nonce}' 'unsafe-eval' ${origin}`,
    "style-src 'unsafe-inline'",
    'img-src data:',
    `connect-src ${origin}`,
    'worker-src blob:',
    'child-src blob:',
  ].join('; ');
  // The config has to go through scriptJson, because a closing script tag inside the widget's
  // source would otherwise end the element early. The colours are set in as they stand and must be
  // plain CSS values.
  return `<!doctype html>
<html lang="zh-CN">
<head>
<meta charset="utf-8">
<meta name="ztv-verification-document" content="v1">
<meta name="viewport" content="width=device-width,initial-scale=1,maximum-scale=1,user-scalable=no,viewport-fit=cover">
<meta http-equiv="Content-Security-Policy" content="${policy}">
<style>
html, body { height: 100%; margin: 0; overflow: hidden; background: ${background}; }
body { display: flex; align-items: center; justify-content: center; text-align: center; font: 14px sans-serif; color: ${text}; }
button { border: 0; background: none; font: inherit; font-weight: 600; color: inherit; }
p { margin: 4px 0 0; font-size: 12px; }
</style>
</head>
<body>
<main id="ztv-verification">
<button id="ztv-start" type="button" disabled>正在加载 ZTV 安全验证…</button>
<p id="ztv-progress" role="status">正在建立安全验证通道</p>
</main>
<script nonce="${nonce}">
const ztvPageConfig = ${scriptJson(config)};
${VERIFICATION_PAGE_SCRIPT}
</script>
</body>
</html>`;
}

/**
 * An integrity value needs the hash's bytes in base64, not its hex digits. Each pair of digits
 * becomes one character first: '4142' gives 'AB' and then 'QUI='.
 */
function base64OfHex(hex: string): string {
  return btoa(hex.replace(/../g, (byte) => String.fromCharCode(parseInt(byte, 16))));
}
