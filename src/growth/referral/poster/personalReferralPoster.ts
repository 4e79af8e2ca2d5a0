import { scriptJson } from '../../../core/scriptJson';
import { is } from '../../../core/shape';
import type { PersonalReferralProfile } from '../referralRecords';
import { communityInviteQr } from './communityInviteQr';

const CHANNEL = 'ztv-personal-referral-poster';

export const posterNonce = is.matching(/^[0-9a-f]{32}$/);

/** The Base64 text of a PNG. */
export const posterImage = is
  .text(0, 3_000_000)
  .where((text) => /^iVBORw0KGgo[A-Za-z0-9+/]*={0,2}$/.test(text));

const DRAWING = `
var canvas = document.getElementById('poster');
var pen = canvas.getContext('2d');
function write(font, text, y) {
  pen.fillStyle = '#172322';
  pen.font = font;
  pen.fillText(text, 80, y);
}
if (pen) {
  pen.fillStyle = '#f7f3e7';
  pen.fillRect(0, 0, 1080, 1440);
  write('bold 62px sans-serif', 'Zentrova · 好友邀请', 115);
  write('40px sans-serif', data.displayName.slice(0, 20), 200);
  write('30px monospace', data.referralCode, 270);
  pen.fillStyle = '#fff';
  pen.fillRect(90, 350, 900, 900);
  pen.fillStyle = '#000';
  var unit = 900 / (data.matrix.length + 8);
  data.matrix.forEach(function (modules, row) {
    modules.forEach(function (isDark, column) {
      if (isDark) pen.fillRect(90 + (column + 4) * unit, 350 + (row + 4) * unit, Math.ceil(unit), Math.ceil(unit));
    });
  });
  write('30px sans-serif', '扫码注册，自主选择是否记录邀请', 1340);
  window.ReactNativeWebView.postMessage(JSON.stringify({
    channel: '${CHANNEL}',
    nonce: data.nonce,
    url: data.referralUrl,
    code: data.referralCode,
    base64: canvas.toDataURL('image/png').split(',')[1]
  }));
}`;

/** A page that draws the poster and posts it to the app as a PNG. */
export function personalReferralPoster(profile: PersonalReferralProfile, nonce: string): string {
  posterNonce.require(nonce, () => new Error('Poster nonce unavailable'));
  const { referralCode, referralUrl, displayName, createdAt } = profile;
  const matrix = communityInviteQr(referralUrl);
  const data = scriptJson({ referralCode, referralUrl, displayName, createdAt, matrix, nonce });
  const policy = `default-src 'none'; script-src 'nonce-${nonce}'; style-src 'nonce-${nonce}'; connect-src 'none'`;
  return `<!doctype html>
<html lang="zh-CN">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width,initial-scale=1">
<meta http-equiv="Content-Security-Policy" content="${policy}">
<style nonce="${nonce}">body{margin:0}canvas{display:block;width:100%;height:auto}</style>
</head>
<body>
<canvas id="poster" width="1080" height="1440"></canvas>
<script nonce="${nonce}">var data = ${data};${DRAWING}</script>
</body>
</html>`;
}

/** The image in a message of exactly this poster's page; null for any other message. */
export function posterIn(message: unknown, profile: PersonalReferralProfile, nonce: string): string | null {
  const own = is.record({
    channel: is.equal(CHANNEL),
    nonce: is.equal(nonce),
    url: is.equal(profile.referralUrl),
    code: is.equal(profile.referralCode),
    base64: posterImage,
  });
  return own.read(message)?.base64 ?? null;
}
