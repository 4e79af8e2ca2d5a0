import { scriptJson } from '../../../core/scriptJson';
import { phoneTimeOf } from '../../../core/serverClock';
import { PLAYER_KIT_BASE, PLAYER_KIT_VERSION } from './playerKit';
import { PLAYER_PAGE_SCRIPT } from './playerPage.generated';
import {
  invalidCredential,
  IOS_PAGE_PATH,
  PrivatePlayerError,
  type PrivatePlayerSession,
} from './playerSession';
import type { PlayerPageConfig } from './playerTypes';

type PageManner = Pick<PlayerPageConfig, 'requiresServiceWorker' | 'asksToToggle'>;

/** The page's HTML. Whatever comes from the server stands in it as data only. */
export function playerDocument(session: PrivatePlayerSession, nonce: string, manner: PageManner): string {
  if (!/^[0-9a-f]{32}$/.test(nonce)) throw new PrivatePlayerError('ZTVPLAYER_PRIVATE_NONCE_INVALID');
  const { baseUrl, policy, watermark } = session;
  // The page has only the phone's clock.
  const expiresAt = new Date(phoneTimeOf(Date.parse(session.source.expiresAt))).toISOString();
  const source = { ...session.source, expiresAt };
  const kitUrl = `${PLAYER_KIT_BASE}/aliplayer-min.js`;
  const config: PlayerPageConfig = { nonce, baseUrl, kitUrl, source, policy, watermark, ...manner };
  // The video service chooses the hosts of its streams, but scripts come from its player's folder alone.
  const contentPolicy = [
    "default-src 'none'",
    "base-uri 'none'",
    "form-action 'none'",
    `script-src 'nonce-${nonce}' 'unsafe-eval' ${PLAYER_KIT_BASE}/`,
    "style-src 'unsafe-inline'",
    'img-src https: data:',
    'media-src https: blob:',
    'connect-src https: blob: data:',
    "worker-src 'self' blob:",
  ].join('; ');
  return `<!doctype html>
<html lang="zh-CN">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width,initial-scale=1,maximum-scale=1,user-scalable=no">
<meta http-equiv="Content-Security-Policy" content="${contentPolicy}">
<title>视频播放器</title>
<style>
html, body { height: 100%; margin: 0; overflow: hidden; background: #000; color: #fff; font: 13px sans-serif; }
#ztv-player, video { position: absolute; left: 0; top: 0; width: 100%; height: 100%; }
#ztv-toggle { position: absolute; left: 8px; bottom: 8px; width: 44px; height: 44px; border: 0; border-radius: 22px; background: #000b; }
#ztv-toggle::after { content: ""; position: absolute; left: 16px; top: 14px; width: 14px; height: 16px; background: #fff; clip-path: polygon(0 0, 100% 50%, 0 100%); }
#ztv-toggle.playing::after { left: 15px; clip-path: none; background: linear-gradient(90deg, #fff 5px, #0000 5px 9px, #fff 9px); }
#ztv-watermark { position: absolute; left: 0; right: 0; top: 10%; margin: 0; text-align: center; opacity: .46; text-shadow: 0 0 2px #000; pointer-events: none; animation: wander 24s linear infinite alternate; }
@keyframes wander { to { top: 75%; } }
</style>
</head>
<body>
<div id="ztv-player"></div>
<p id="ztv-watermark" aria-hidden="true"></p>
<button id="ztv-toggle" type="button" aria-label="播放" hidden></button>
<script nonce="${nonce}">
const ztvPlayerConfig = ${scriptJson(config)};
${PLAYER_PAGE_SCRIPT}
</script>
</body>
</html>`;
}

/** The page of the iOS presentation. */
export function createPrivateVODDocument(
  session: PrivatePlayerSession,
  nonce: string,
  requiresServiceWorker: boolean,
): string {
  const html = playerDocument(session, nonce, { requiresServiceWorker, asksToToggle: true });
  const { baseUrl, baseOrigin, source } = session;
  const isItsPage = baseUrl === baseOrigin + IOS_PAGE_PATH && baseUrl.startsWith('https://');
  if (!isItsPage || source.sdkVersion !== PLAYER_KIT_VERSION) throw invalidCredential();
  return html;
}
