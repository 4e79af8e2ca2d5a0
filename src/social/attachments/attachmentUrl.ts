import { API_URL } from '../../core/api';
import { parseUrl } from '../../core/url';

const NEVER_IN_ADDRESSES = /[\s\u0085\\\0-\x20\x7f]/;

/** The address that a server gave for an attachment, in normal form; null unless it may be loaded and opened. */
export function safeAttachmentUrl(value: string | null | undefined): string | null {
  if (!value || NEVER_IN_ADDRESSES.test(value)) return null;
  const isPath = value.startsWith('/') && !value.startsWith('//');
  const url = parseUrl(value, isPath ? new URL(API_URL).origin : undefined);
  return url?.protocol === 'https:' && !url.username && !url.password ? url.href : null;
}
