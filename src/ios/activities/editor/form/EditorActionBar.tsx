/*
 * Works out which draft and publishing actions are open to the organiser and hands them to the
 * shared action bar. The conditions are derived on each render from the editor's state and the
 * local records, so nothing has to be kept in step by hand.
 */
import { isSameJsonText } from '../../../../core/json';
import type { DraftMenuEntry } from '../../../forms/draftActions';
import { IOSDraftActionBar } from '../../../forms/IOSDraftActionBar';
import { mainCreationFlags } from '../../../publishing/creationPolicy';
import { hasOpenWrite, mayKeepDraft } from '../session/keepDeviceDraft';
import type { ActivityEditor } from '../useActivityEditor';

export function EditorActionBar({ editor, scopeKey }: { editor: ActivityEditor; scopeKey: string }) {
  const { state, actions, store, activityId, locked } = editor;
  const { savedId, authorRecord, editRecord, editableRecord } = state;
  const older = editRecord ?? authorRecord;
  // An editable record decides alone: if `ownEditable` rejects it, the older records are not
  // consulted. Without one, the older record counts unless it was discarded or the author record
  // already has a resolved creation.
  const hasSavedDraft = editableRecord
    ? store.ownEditable(editableRecord) !== null
    : older !== null && !older.discarded && !authorRecord?.resolvedId;
  // The revisions become part of the bar's scope key, which therefore changes with each new
  // revision. A missing record gives undefined, which JSON writes as null, so revision 3 in the
  // second place stays distinct from 3 in the first.
  const revisions = [authorRecord, editRecord, editableRecord].map((record) => record?.revision);

  // Without a `savedId` a server save means a creation, which depends on the publish flag; an
  // activity already on the server can be saved without it.
  const more: DraftMenuEntry[] = [
    {
      id: 'server-save',
      title: '保存活动草稿',
      disabled: locked || (!savedId && !mainCreationFlags().publish),
      onPress: actions.saveOnServer,
    },
  ];
  if (activityId && hasSavedDraft) {
    more.push({ id: 'preview-saved', title: '预览本机编辑草稿', onPress: actions.previewSaved });
  }

  // Restore and delete are left out entirely while a write is open. Publishing needs a `savedId`,
  // so a new draft must be saved on the server first.
  return (
    <IOSDraftActionBar
      scopeKey={JSON.stringify([scopeKey, revisions, state.unconfirmed])}
      hasInput={!isSameJsonText(state.draft, store.initialDraft)}
      hasSavedDraft={hasSavedDraft}
      disabled={editor.busy || state.running === 'upload'}
      draftDisabled={locked || !mayKeepDraft(state, activityId)}
      onSave={actions.saveOnDevice}
      {...(hasOpenWrite(state) ? {} : { onRestore: actions.restore, onDelete: actions.discard })}
      preview={{ title: '预览活动', onPress: actions.previewDraft }}
      submit={{ title: '发布活动', disabled: locked || !savedId, onPress: actions.publish }}
      more={more}
    />
  );
}
