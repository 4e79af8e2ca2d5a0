import { isKeyOf, isRecord, type JsonRecord } from '../../core/json';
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

/** Null for an entry that lacks what its card must show, or where its buttons lead. */
export function readPlazaItem(value: unknown): PlazaItem | null {
  if (!isRecord(value)) return null;
  const { submissionId, subjectType, subjectId, title, excerpt, publisher, community, metadata } = value;
  if (!isFilledText(submissionId) || !isFilledText(subjectId) || typeof title !== 'string') return null;
  if (!isKeyOf(plazaTypeLabels, subjectType)) return null;
  if (!isRecord(publisher) || !isFilledText(publisher.userId) || typeof publisher.nickname !== 'string') {
    return null;
  }
  if (!isRecord(community) || !isFilledText(community.id) || typeof community.name !== 'string') return null;
  return {
    submissionId,
    subjectType,
    subjectId,
    title,
    excerpt: textOf(excerpt),
    publisher: { userId: publisher.userId, nickname: publisher.nickname },
    community: { id: community.id, name: community.name },
    metadata: isRecord(metadata) ? metadata : {},
    badges: value.badges,
  };
}
