import { API_URL } from '../core/api';
import { publishApiOrigin } from '../core/session/publishStorage';
import { securePostDraftStorage, type TextStorage } from '../core/session/sessionStorage';

/**
 * Opens what keeps records of publishing, on this phone. It refuses odd ids and an odd API base by throwing, which
 * must not happen while a screen is drawn: it gets nothing instead, and the sentence where the base is at fault.
 */
export function openOnPhone<T>(
  enabled: boolean,
  open: (phone: { apiUrl: string; storage: TextStorage }) => T,
): { opened: T | null; originFault: string } {
  if (!enabled) return { opened: null, originFault: '' };
  try {
    publishApiOrigin(API_URL);
  } catch {
    return { opened: null, originFault: '当前服务地址无法确认，本机记录已保留' };
  }
  try {
    return { opened: open({ apiUrl: API_URL, storage: securePostDraftStorage }), originFault: '' };
  } catch {
    return { opened: null, originFault: '' };
  }
}
