/*
 * Decides what may lie in the draft slots of the main publishing forms. Stored or submitted values
 * are told apart by their `editor` and rebuilt by the validator of that form, then matched against
 * the kind of the slot. For activities it also builds the draft from the editor's state and turns
 * it back into the record that the restore check takes.
 */
import { ensure } from '../../../core/ensure';
import { recordOf } from '../../../core/json';
import { is } from '../../../core/shape';
import {
  activityDraftCopy,
  type ActivityEditBase,
  baseOfActivity,
  type IOSActivityDraft,
  storedEditBase,
} from '../../activities/editor/activityDraft';
import type { KeptActivityEdit } from '../../activities/editor/drafts/activityEditDraftStorage';
import type { ManagedActivityRecord } from '../../activities/managedActivity';
import {
  type CourseEditableDraft,
  validateCourseEditable,
} from '../../courses/editor/drafts/validateCourseEditable';
import { type MainPublishFields, type MainPublishKind, validateFields } from '../quick/mainPublishFields';
import { editablePublishDraftStorage } from './editablePublishDraftStorage';

/** The full activity form. Without a target and its base, the activity doesn't exist yet. */
export interface ActivityEditableDraft {
  editor: 'full-activity';
  targetId: string | null;
  draft: IOSActivityDraft;
  base: ActivityEditBase | null;
}

export type EditableDraft =
  | { editor: 'quick'; fields: MainPublishFields }
  | ActivityEditableDraft
  | CourseEditableDraft;

/**
 * Both drafts go through the same copy, the edited one and the one inside the base, so they are
 * normalised alike. A malformed draft throws here, also for values that the editor itself passes
 * in.
 */
const activityEditable = (
  targetId: string | null,
  draft: unknown,
  base: (Omit<ActivityEditBase, 'draft'> & { draft?: unknown }) | null,
): ActivityEditableDraft => ({
  editor: 'full-activity',
  targetId,
  draft: activityDraftCopy(draft),
  base: base && { ...base, draft: activityDraftCopy(base.draft) },
});

export function validateMainEditableDraft(candidate: unknown): EditableDraft {
  const value = recordOf(candidate);
  if (value.editor === 'full-course') return validateCourseEditable(value);
  if (value.editor === 'quick') return { editor: 'quick', fields: validateFields(value.fields) };
  ensure(value.editor === 'full-activity', '草稿来自其他编辑表单，请保留原记录');
  // Null is a valid answer and means a new activity; a missing target or an empty one is refused.
  const targetId = is
    .nullable(is.text(1, 200))
    .require(value.targetId, () => new Error('原活动编号无法确认'));
  // Target and base come as a pair. Null with null passes, as does an id with a readable base. An
  // id with a null base is refused, and so is null with a base of whatever content, which is why
  // that check looks at the raw value.
  const base = storedEditBase.read(value.base);
  if (targetId === null) ensure(value.base === null, '新活动不能带入原活动基线');
  else ensure(base, '原活动基线无法确认');
  return activityEditable(targetId, value.draft, base);
}

/** The quick form and the full editor of a kind share this slot: it belongs to the one that saved last. */
export const mainEditableStorage = (accountId: string, kind: MainPublishKind) =>
  editablePublishDraftStorage(accountId, kind, (value) => {
    // The storage calls this for reads as well as saves, so a record of the wrong form blocks too.
    // The 'activity' slot takes 'quick' and 'full-activity', but not 'full-course'.
    const draft = validateMainEditableDraft(value);
    ensure(draft.editor === 'quick' || draft.editor === `full-${kind}`, '草稿类型不匹配');
    return draft;
  });

/** What the activity editor keeps. With the activity that it edits, a restore can prove that one unchanged. */
export const fullActivityEditable = (draft: IOSActivityDraft, activity?: ManagedActivityRecord | null) =>
  activityEditable(activity?.id ?? null, draft, activity ? baseOfActivity(activity) : null);

/**
 * Throws for a new activity, as there is no original to compare with. The record starts with
 * nothing pending and not discarded.
 */
export function activityEditableRecord(value: ActivityEditableDraft, communityId: string): KeptActivityEdit {
  const { targetId: activityId, base, draft } = value;
  ensure(activityId && base, '草稿不是原活动的编辑记录');
  return { communityId, activityId, base, draft, pending: null, discarded: false };
}
