import { ensure } from '../../../core/ensure';
import { isSameJson } from '../../../core/journal/fingerprints';
import { emptyActivityDraft, type IOSActivityDraft } from '../../activities/editor/activityDraft';
import {
  type ActivityAuthorDraftRecord,
  activityAuthorDraftStorage,
  holdsCreation,
} from '../../activities/editor/drafts/activityAuthorDraftStorage';
import { BLANK_FORM } from '../../courses/editor/creator/newCourseForm';
import {
  type CourseAuthorDraftRecord,
  courseAuthorDraftStorage,
  isBlankRecord,
} from '../../courses/editor/drafts/courseAuthorDraftStorage';
import { newArticle } from '../../courses/editor/model/courseDraft';
import { mainEditableStorage } from '../drafts/mainEditableDraft';
import type { MainCreationScope } from '../quick/mainCreationReplies';
import type { MainPublishFields } from '../quick/mainPublishFields';

type FullDraftRecord = ActivityAuthorDraftRecord | CourseAuthorDraftRecord;

export const readFullAuthorDraft = (scope: MainCreationScope): Promise<FullDraftRecord | null> =>
  (scope.kind === 'activity' ? activityAuthorDraftStorage : courseAuthorDraftStorage)(
    scope.accountId,
    scope.communityId,
  ).read();

/** A record stays after its draft was deleted or a fresh one begun, and there is nothing to continue in it then. */
export function holdsDraft(record: FullDraftRecord | null): boolean {
  if (!record) return false;
  if ('metadata' in record) return !isBlankRecord(record);
  // An empty form proposes its times from the moment at which it was made.
  const { startsAt, endsAt, registrationEndsAt } = record.draft;
  const blank = { ...emptyActivityDraft(), startsAt, endsAt, registrationEndsAt };
  return holdsCreation(record) || !isSameJson(record.draft, blank);
}

export function activityOfQuickForm(fields: MainPublishFields): IOSActivityDraft {
  const { title, body, location, startsAt, price, capacity } = fields;
  return {
    ...emptyActivityDraft(),
    title,
    description: body,
    location,
    mode: location.trim() ? 'offline' : 'online',
    startsAt,
    endsAt: '',
    registrationEndsAt: '',
    tickets: [{ key: 'from-main', name: '参与票', price, capacity }],
  };
}

function courseOfQuickForm(
  { accountId, communityId }: MainCreationScope,
  fields: MainPublishFields,
): CourseAuthorDraftRecord {
  const { title, body, price, lessonTitle } = fields;
  const lesson = { ...newArticle('from-main-lesson'), title: lessonTitle, articleBody: body };
  return {
    version: 1,
    accountId,
    communityId,
    metadata: { ...BLANK_FORM.metadata, title, description: body, price },
    chapters: lessonTitle || body ? [{ key: 'from-main-chapter', title: '第一章', lessons: [lesson] }] : [],
    pending: false,
    receiptId: null,
  };
}

/** Writes the first full draft. The store refuses where there is one already. */
export async function seedFullAuthorDraft(
  scope: MainCreationScope,
  fields: MainPublishFields,
  isCurrent: () => boolean,
): Promise<void> {
  const { accountId, communityId, kind } = scope;
  ensure(isCurrent(), '页面或账号已变化，原输入已保留');
  if (kind !== 'activity') {
    return courseAuthorDraftStorage(accountId, communityId).seedFromMain(
      courseOfQuickForm(scope, fields),
      isCurrent,
    );
  }
  const storage = activityAuthorDraftStorage(accountId, communityId);
  const stored = await storage.read();
  await storage.save(
    activityOfQuickForm(fields),
    stored && !holdsDraft(stored) ? stored.revision : 0,
    isCurrent,
  );
}

/** Whether the full draft is still the one made of these fields, with no later state of it saved on the phone. */
export async function isStillSeed(
  scope: MainCreationScope,
  record: FullDraftRecord,
  fields: MainPublishFields,
) {
  const isSeed =
    'metadata' in record
      ? isSameJson(record, courseOfQuickForm(scope, fields))
      : isSameJson(record.draft, activityOfQuickForm(fields));
  const saved = await mainEditableStorage(scope.accountId, scope.kind)
    .read()
    .catch(() => null);
  const later = saved?.communityId === scope.communityId ? saved.value : null;
  return isSeed && !(later && later.editor !== 'quick' && later.targetId === null);
}
