import { recordOf } from '../../../../core/json';
import { serverNow } from '../../../../core/serverClock';
import { textOf } from '../../../../core/text';
import { parseUrl } from '../../../../core/url';

export interface InvoiceDocumentLink {
  url: string;
  /** From this time on the link is no longer offered. */
  until: number;
}

const HELD_MS = 60_000;
const HOST_LABEL = /^[a-z0-9](?:[a-z0-9-]{0,61}[a-z0-9])?$/;
const PRIVATE_NAME = /\.(?:localhost|local|localdomain|internal|lan|home|test|invalid)$/;
const SPACE_OR_CONTROL = /[\s\\]|[^ -~\u0080-\uffff]/;

function isPublicHttps(text: string): boolean {
  const url = text.length > 8192 || SPACE_OR_CONTROL.test(text) ? null : parseUrl(text);
  if (url?.protocol !== 'https:' || url.username || url.password || url.hash || url.port) return false;
  const host = url.hostname.toLowerCase().replace(/\.+$/, '');
  const labels = host.split('.');
  const isName = labels.length > 1 && labels.every((label) => HOST_LABEL.test(label));
  return isName && !/^[\d.]+$/.test(host) && !PRIVATE_NAME.test(host);
}

/** The link in a reply of the platform, or of its invoice provider. */
export function safeInvoiceLink(reply: unknown, provider: boolean): InvoiceDocumentLink {
  const { available, downloadUrl, pdfUrl, ofdUrl, expiresAt } = recordOf(reply);
  const url = provider ? (pdfUrl ?? ofdUrl) : available === true && downloadUrl;
  if (!url) throw new Error('发票文件暂未准备好，请先核对开票状态');
  if (typeof url !== 'string' || !isPublicHttps(url)) throw new Error('发票下载地址不安全，请重新核对');
  const now = serverNow();
  const end = expiresAt === null ? Infinity : Date.parse(textOf(expiresAt));
  if (Number.isNaN(end) || end <= now) throw new Error('发票下载地址已过期，请重新获取');
  return { url, until: Math.min(now + HELD_MS, end) };
}
