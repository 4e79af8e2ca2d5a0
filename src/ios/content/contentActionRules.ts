import { shutFlag } from '../../core/release/shutFlag';
import type { ManagedContentKind } from '../../management/content/managedContentPage';
import type { ManagedContentRow } from './managedContentRows';

export const contentManagementWritesEnabled = shutFlag('contentManagementWritesEnabled');

export type ContentState = Pick<ManagedContentRow, 'status' | 'pinned' | 'featured'>;

export const ACTION_LABELS = {
  pin: '置顶',
  unpin: '取消置顶',
  feature: '设为精华',
  unfeature: '取消精华',
  hide: '隐藏评论',
  restore: '恢复评论',
  delete: '删除',
};
export type ContentAction = keyof typeof ACTION_LABELS;

export const contentActionLabel = (action: ContentAction) => ACTION_LABELS[action];

export function availableContentActions(kind: ManagedContentKind, state: ContentState): ContentAction[] {
  const { status, pinned, featured } = state;
  const pin = pinned ? 'unpin' : 'pin';
  if (kind === 'posts') {
    if (status === 'published') return [pin, featured ? 'unfeature' : 'feature', 'delete'];
    return status === 'draft' || status === 'hidden' ? ['delete'] : [];
  }
  if (status === 'active') return [pin, 'hide', 'delete'];
  return status === 'hidden' ? ['restore', 'delete'] : [];
}

export const contentActionNeedsReason = (kind: ManagedContentKind, action: ContentAction) =>
  kind === 'comments' && ['hide', 'restore', 'delete'].includes(action);

export const REASON_WANTED = '请填写2至500字操作原因';

/** The reason that goes with an action: empty where none is needed, null where the typed one won't do. */
export function reasonFor(kind: ManagedContentKind, action: ContentAction, typed: string): string | null {
  if (!contentActionNeedsReason(kind, action)) return '';
  const reason = typed.trim();
  return reason.length >= 2 && reason.length <= 500 ? reason : null;
}

interface Plan {
  segment: string;
  body?: object;
  /** What the record shows once the action has taken effect. */
  expected: Partial<ContentState>;
}

export function plan(kind: ManagedContentKind, action: ContentAction, reason: string): Plan {
  if (action === 'pin' || action === 'unpin') {
    const body = { pinned: action === 'pin' };
    return { segment: 'pin', body, expected: body };
  }
  if (action === 'feature' || action === 'unfeature') {
    const body = { featured: action === 'feature' };
    return { segment: 'feature', body, expected: body };
  }
  if (action === 'delete') {
    const expected = { status: 'deleted', pinned: false } as const;
    return kind === 'posts'
      ? { segment: 'delete', expected: { ...expected, featured: false } }
      : { segment: 'delete', body: { reason }, expected };
  }
  const hidden = action === 'hide';
  const expected: Plan['expected'] = hidden ? { status: 'hidden', pinned: false } : { status: 'active' };
  return { segment: 'moderate', body: { hidden, reason }, expected };
}
