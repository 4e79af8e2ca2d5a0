import { NonpaymentInputError } from './messages/inputErrors';
import { parseUrl } from './url';
import { LOCAL_HOST } from './uploadUrl';

const SECURE_ADDRESS = /^https:\/\/[^/\\]/i;
/** Backslash, blank, DEL and the control characters of ASCII. */
const UNSAFE_CHARACTER = /[^!-[\]-~\u0080-\uffff]/;
const USER_INFO = /^https:\/\/[^/?#]*@/i;
const ESCAPE = /%[0-9a-f]{2}/i;
const MAX_DECODINGS = 8;
const LOCAL_NAME = /\.(?:localhost|local|internal|lan|home|corp|intranet|localdomain|home\.arpa)$/;

/** The address, when it leads to a public host and carries no trace of the session token. */
export function validatedLessonDownloadUrl(url: unknown, token: string): string {
  if (typeof url !== 'string' || !token || !isPublicAddress(url) || revealsToken(url, token)) {
    throw new NonpaymentInputError('下载地址暂时不可用，请重新打开本节');
  }
  return url;
}

function isPublicAddress(text: string): boolean {
  const isPlain = SECURE_ADDRESS.test(text) && !UNSAFE_CHARACTER.test(text) && text.trim() === text;
  if (!isPlain || USER_INFO.test(text) || text.includes('#')) return false;
  const url = parseUrl(text);
  if (url?.protocol !== 'https:' || url.username || url.password || !['', '443'].includes(url.port)) {
    return false;
  }
  const host = url.hostname.toLowerCase().replace(/\.+$/, '');
  return host.includes('.') && !LOCAL_HOST.test(host) && !LOCAL_NAME.test(host);
}

/** Also true for a text that can't be decoded to the end: who knows what it hides. */
function revealsToken(url: string, token: string): boolean {
  let text = url;
  try {
    for (let decodings = 0; decodings <= MAX_DECODINGS; decodings++) {
      if (text.includes(token)) return true;
      const isEncoded = decodings === 0 ? text.includes('%') : ESCAPE.test(text);
      if (!isEncoded) return false;
      text = decodeURIComponent(text);
    }
  } catch {
    return true;
  }
  return true;
}
