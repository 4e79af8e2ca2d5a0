import { isRecord, type JsonRecord } from '../../core/json';
import { isFilledText, textOf } from '../../core/text';
import { navigationFromAction } from '../../navigation/actionRoutes';
import type { Route } from '../../navigation/routes';

export const NOTIFICATION_CATEGORIES = {
  community: '社群',
  content: '内容',
  activity: '活动',
  course: '课堂',
  transaction: '交易',
  earnings: '收益',
  system: '系统',
} as const;

export interface MemberNotification {
  id: string;
  title: string;
  body: string;
  /** May be one that this version doesn't know. */
  category: string;
  createdAt: string;
  /** Null while it's unread. */
  readAt: string | null;
  /** Null when there is nothing to open. The route is null for a page that this version doesn't have. */
  action: { route: Route | null } | null;
}

export function readNotification(entry: JsonRecord & { id: string }): MemberNotification {
  const { id, title, body, category, createdAt, readAt, action } = entry;
  return {
    id,
    title: textOf(title),
    body: textOf(body),
    category: textOf(category),
    createdAt: textOf(createdAt),
    readAt: isFilledText(readAt) ? readAt : null,
    action: isRecord(action) ? { route: navigationFromAction(action.screen, action.entityId) } : null,
  };
}
