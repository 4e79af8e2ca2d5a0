import { isKeyOf, type JsonRecord, recordOf } from '../../core/json';
import { isFilledText, textOf } from '../../core/text';

export type PlazaSubjectType = 'post' | 'activity' | 'course';

/** An entry of the plaza that can be shown. What its `metadata` and `badges` hold isn't checked. */
export interface PlazaItem {
  submissionId: string;
  subjectType: PlazaSubjectType;
  subjectId: string;
  title: string;
  excerpt: string;
  publisher: { userId: string; nickname: string };
  community: { id: string; name: string };
  metadata: JsonRecord;
  badges?: unknown;
}

export const plazaTypeLabels: Record<PlazaSubjectType, string> = {
  post: '图文',
  activity: '活动',
  course: '课堂',
};

/** The page of each kind. */
export const detailScreens = {
  post: 'postDetail',
  activity: 'activityDetail',
  course: 'courseDetail',
} as const;
/** Where the plaza's cards lead. They open an activity under the route of the list. */
export const cardScreens = { ...detailScreens, activity: 'activities' } as const;

/** Null for an entry that lacks what its card must show, or where its buttons lead. */
export function readPlazaItem(value: unknown): PlazaItem | null {
  const item = recordOf(value);
  const { submissionId, subjectType, subjectId, title } = item;
  const { userId, nickname } = recordOf(item.publisher);
  const { id, name } = recordOf(item.community);
  if (!isKeyOf(plazaTypeLabels, subjectType)) return null;
  if (!isFilledText(submissionId) || !isFilledText(subjectId)) return null;
  if (!isFilledText(userId) || !isFilledText(id)) return null;
  if (typeof title !== 'string' || typeof nickname !== 'string' || typeof name !== 'string') return null;
  return {
    submissionId,
    subjectType,
    subjectId,
    title,
    excerpt: textOf(item.excerpt),
    publisher: { userId, nickname },
    community: { id, name },
    metadata: recordOf(item.metadata),
    badges: item.badges,
  };
}
