import { isIsoDateTime } from '../../core/dateTime';
import { isUuidText } from '../../core/ids';
import { isKeyOf, isRecord } from '../../core/json';
import { serverNow } from '../../core/serverClock';
import { PRODUCTION_WEB_ORIGIN } from '../../core/settings';
import { isDisplayText, isFilledText } from '../../core/text';
import { parseUrl } from '../../core/url';

export interface PublicWechatTarget {
  subjectType: ShareableType;
  subjectId: string;
}

/** What WeChat is given. */
export interface PublicShareCard {
  title: string;
  description: string;
  url: string;
}

export const shareableKinds = {
  post: { label: '图文', segment: 'posts' },
  activity: { label: '活动', segment: 'activities' },
  course: { label: '课程', segment: 'courses' },
};
type ShareableType = keyof typeof shareableKinds;

/** The target alone, or null when it names nothing that can be shared. */
export function publicWechatTarget(value: unknown): PublicWechatTarget | null {
  if (!isRecord(value)) return null;
  const { subjectType, subjectId } = value;
  return isKeyOf(shareableKinds, subjectType) && isUuidText(subjectId) ? { subjectType, subjectId } : null;
}

const UNFIT_FOR_PATH = /[%\\\s?#@]|^\/\//;

const isPastTime = (value: unknown, now: number) => isIsoDateTime(value) && Date.parse(value) <= now;

const isTitle = (value: unknown): value is string => isFilledText(value) && isDisplayText(value, 128);

function isProductionOrigin(webUrl: unknown): boolean {
  const url = typeof webUrl === 'string' ? parseUrl(webUrl) : null;
  if (!url) return false;
  const hasExtras = url.username || url.password || url.search || url.hash || url.pathname !== '/';
  return url.origin === PRODUCTION_WEB_ORIGIN && !hasExtras;
}

/** The card of an approved entry of the plaza whose link leads to its own public page; null for any other. */
export function publicWechatCard(
  entry: unknown,
  webUrl: string | null | undefined,
  now = serverNow(),
): PublicShareCard | null {
  const target = publicWechatTarget(entry);
  if (!target || !isRecord(entry) || !isProductionOrigin(webUrl)) return null;
  const { title, approvedAt, href, status = 'approved' } = entry;
  const { label, segment } = shareableKinds[target.subjectType];
  const path = `/${segment}/${target.subjectId}`;
  const url = PRODUCTION_WEB_ORIGIN + path;
  const leadsThere =
    typeof href === 'string' && !UNFIT_FOR_PATH.test(href) && (href === path || href === url);
  if (!isTitle(title) || !isPastTime(approvedAt, now) || status !== 'approved' || !leadsThere) return null;
  return {
    title: title.trim(),
    description: `Zentrova公开${label}，请在页面查看详情；受限内容仍需授权。`,
    url,
  };
}
