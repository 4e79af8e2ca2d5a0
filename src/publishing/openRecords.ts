import { API_URL } from '../core/api';
import { publishApiOrigin } from '../core/session/publishStorage';
import { securePostDraftStorage, type TextStorage } from '../core/session/sessionStorage';

/**
 * Opens records of publishing on this phone. They refuse odd ids and an odd API base by throwing, which must not
 * happen while a screen is drawn: it gets nothing instead, and the sentence where the base is at fault.
 */
export function openRecords<T>(
  enabled: boolean,
  open: (phone: { apiUrl: string; storage: TextStorage }) => T,
): { records: T | null; originFault: string } {
  if (!enabled) return { records: null, originFault: '' };
  try {
    publishApiOrigin(API_URL);
  } catch {
    return { records: null, originFault: '当前服务地址无法确认，本机记录已保留' };
  }
  try {
    return { records: open({ apiUrl: API_URL, storage: securePostDraftStorage }), originFault: '' };
  } catch {
    return { records: null, originFault: '' };
  }
}
