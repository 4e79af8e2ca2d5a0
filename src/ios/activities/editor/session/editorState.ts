import { createViewState } from '../../../../core/createViewState';
import { isSameJsonText } from '../../../../core/json';
import type { EditableDraftRecord } from '../../../publishing/drafts/editablePublishDraftStorage';
import type { EditableDraft } from '../../../publishing/drafts/mainEditableDraft';
import type { ManagedActivityRecord } from '../../managedActivity';
import { draftOfActivity, emptyActivityDraft, type IOSActivityDraft } from '../activityDraft';
import { activityDraftCasEnabled, activityDraftPolicy, isUnpublished } from '../conditionalUpdate';
import type { ActivityAuthorDraftRecord } from '../drafts/activityAuthorDraftStorage';
import type { ActivityEditDraftRecord } from '../drafts/activityEditDraftStorage';

/** A conditional write whose outcome can still be told by comparing. */
interface LastActivityWrite {
  status: 'draft' | 'published';
  draft: IOSActivityDraft;
  baseline: ManagedActivityRecord;
  knownVersion?: string;
}

export interface EditorState {
  draft: IOSActivityDraft;
  /** What counts as unchanged while there is no baseline. */
  cleanDraft: IOSActivityDraft;
  /** The server's record that the form was last loaded from or verified against. */
  baseline: ManagedActivityRecord | null;
  /** Empty while a new activity has no id. */
  savedId: string;
  formOpen: boolean;
  serverReady: boolean;
  /** A write was recorded, sent or interrupted, and its outcome isn't known. */
  unconfirmed: boolean;
  lastWrite: LastActivityWrite | null;
  message: string;
  /** The one server operation under way. */
  running: 'read' | 'query' | 'write' | 'upload' | null;
  usesDevice: boolean;
  authorRecord: ActivityAuthorDraftRecord | null;
  editRecord: ActivityEditDraftRecord | null;
  editableRecord: EditableDraftRecord<EditableDraft> | null;
  editableRead: boolean;
  preview: { of: 'form' | 'server' | 'device'; draft: IOSActivityDraft } | null;
}

/** What lasts for as long as the editor is open. */
export function createEditorStore(
  communityId: string,
  activityId: string | undefined,
  first?: IOSActivityDraft,
) {
  const initialDraft = emptyActivityDraft();
  const view = createViewState<EditorState>({
    draft: first ?? initialDraft,
    cleanDraft: first ?? initialDraft,
    baseline: null,
    savedId: activityId ?? '',
    formOpen: false,
    serverReady: !activityId,
    unconfirmed: false,
    lastWrite: null,
    message: '',
    running: null,
    usesDevice: false,
    authorRecord: null,
    editRecord: null,
    editableRecord: null,
    editableRead: false,
    preview: null,
  });
  let operation: AbortController | null = null;
  let keysMade = 0;

  /** Ends the running operation without a word. */
  function stop(): void {
    operation?.abort();
    operation = null;
    view.change({ running: null, usesDevice: false, preview: null });
  }

  return {
    ...view,
    initialDraft,
    stop,
    nextKeyNumber: () => ++keysMade,

    begin(running: EditorState['running']): AbortSignal {
      operation = new AbortController();
      view.change({ running });
      return operation.signal;
    },

    /** The app has left the foreground. */
    interrupt(): void {
      if (view.getSnapshot().running === 'write') {
        view.change({ unconfirmed: true, message: '活动操作已中断，原草稿已保留；请先核对原记录' });
      }
      stop();
    },

    /** The account has one such slot for all its activity forms. Null unless it holds this form's draft. */
    ownEditable(record: EditorState['editableRecord']) {
      const value = record?.communityId === communityId ? record.value : null;
      return value?.editor === 'full-activity' && value.targetId === (activityId ?? null) ? value : null;
    },
  };
}
export type EditorStore = ReturnType<typeof createEditorStore>;

/** The form as the server has it. */
export const showing = (activity: ManagedActivityRecord) => ({
  baseline: activity,
  draft: draftOfActivity(activity),
  savedId: activity.id,
  lastWrite: null,
});

export const isDirty = ({ draft, baseline, cleanDraft }: EditorState): boolean =>
  !isSameJsonText(draft, baseline ? draftOfActivity(baseline) : cleanDraft);

export const isLocalBusy = ({ usesDevice, running }: EditorState): boolean =>
  usesDevice || running === 'query';

/** Whether a plain save may replace the activity with all its tickets. */
export const isRewritable = (activity: ManagedActivityRecord): boolean =>
  isUnpublished(activity) && activity.registrationCount === 0;

export function policyMessage({ baseline }: EditorState): string {
  if (!baseline || !activityDraftCasEnabled()) return '';
  try {
    const { canSave, message } = activityDraftPolicy(baseline);
    return canSave ? '' : message;
  } catch {
    return '活动编辑条件暂时无法确认，可继续查看和预览。';
  }
}

export function isFormLocked(state: EditorState): boolean {
  const { running, usesDevice, unconfirmed, serverReady, formOpen, baseline } = state;
  // An operation may end by replacing the form, so nothing is typed while one runs.
  if (running || usesDevice || unconfirmed || !serverReady || !formOpen) return true;
  if (!baseline) return false;
  return activityDraftCasEnabled() ? policyMessage(state) !== '' : !isRewritable(baseline);
}
