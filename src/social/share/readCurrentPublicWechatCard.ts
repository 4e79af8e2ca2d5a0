import { isUuidText } from '../../core/ids';
import { isRecord, isSafeInteger } from '../../core/json';
import { withPageParams } from '../../core/paging/pages';
import type { ApiRequest } from '../../core/request/apiClient';
import { fieldsOf } from '../../core/request/apiError';
import { ONCE_AND_FRESH } from '../../core/request/scopedRequest';
import { type PublicShareCard, publicWechatCard, publicWechatTarget } from './publicWechatCard';

const PAGES = 5;
const PAGE_SIZE = 50;

export interface PublicCardScan {
  target: unknown;
  token: string;
  webUrl: string | null | undefined;
  signal: AbortSignal;
  isCurrent: () => boolean;
  onSessionExpired?: () => void;
  request: ApiRequest;
}

/** Looks the item up among the newest public ones of its kind. Any fault in the list means no card. */
export async function readCurrentPublicWechatCard(scan: PublicCardScan): Promise<PublicShareCard | null> {
  const { token, webUrl, signal, request } = scan;
  const target = publicWechatTarget(scan.target);
  if (!target || !token) return null;
  const isWanted = () => !signal.aborted && scan.isCurrent();
  const seen = new Set<string>();
  let knownTotal: number | undefined;

  for (let page = 1; page <= PAGES && isWanted(); page += 1) {
    const path = withPageParams(`/plaza?subjectType=${target.subjectType}`, page, PAGE_SIZE);
    let reply: unknown;
    try {
      reply = await request(path, { signal, ...ONCE_AND_FRESH }, token);
    } catch (error) {
      if (isWanted() && fieldsOf(error).status === 401) scan.onSessionExpired?.();
      throw error;
    }
    if (!isWanted() || !isRecord(reply) || !Array.isArray(reply.items)) return null;
    const { items, total } = reply as { items: unknown[]; total: unknown };
    const isSound =
      reply.page === page &&
      reply.pageSize === PAGE_SIZE &&
      items.length <= PAGE_SIZE &&
      isSafeInteger(total, seen.size + items.length) &&
      total === (knownTotal ?? total);
    if (!isSound) return null;
    knownTotal = total;

    const matches: unknown[] = [];
    for (const item of items) {
      if (!isRecord(item) || !isUuidText(item.submissionId) || seen.has(item.submissionId)) return null;
      seen.add(item.submissionId);
      if (item.subjectType === target.subjectType && item.subjectId === target.subjectId) matches.push(item);
    }
    if (matches.length > 0) return matches.length === 1 ? publicWechatCard(matches[0], webUrl) : null;
    if (items.length === 0 || seen.size >= total) return null;
  }
  return null;
}
