import { API_URL } from '../../../core/api';
import { createViewState } from '../../../core/createViewState';
import { createOperations } from '../../../core/currentness/createOperations';
import { writeFailure } from '../../failureSentences';
import type { EditableDraftRecord } from '../drafts/editablePublishDraftStorage';
import { legacyEditableFields } from '../drafts/legacyEditableFields';
import type { EditableDraft } from '../drafts/mainEditableDraft';
import type { MainCreationScope } from './mainCreationReplies';
import { emptyMainPublishFields, type MainPublishFields, mainPublishFingerprint } from './mainPublishFields';
import type { MainPublishRecord } from './mainPublishRecord';

export interface QuickDraftState {
  /** It lags behind a change of account, community or kind while input or a pending creation holds it. */
  owner: string;
  fields: MainPublishFields;
  /** The fingerprint of the fields that were last taken as stored. */
  baseline: string;
  record: MainPublishRecord | null;
  editable: EditableDraftRecord<EditableDraft> | null;
  editableReadable: boolean;
  loaded: boolean;
}

export const ownerOf = ({ accountId, communityId, kind }: MainCreationScope): string =>
  JSON.stringify([API_URL, accountId, communityId, kind]);

/** These fields in the form, with nothing unsaved. */
export const showing = (fields: MainPublishFields) => ({ fields, baseline: mainPublishFingerprint(fields) });

export const initialState = (owner: string): QuickDraftState => ({
  owner,
  ...showing(emptyMainPublishFields()),
  record: null,
  editable: null,
  editableReadable: false,
  loaded: false,
});

export const isDirty = ({ fields, baseline }: QuickDraftState): boolean =>
  mainPublishFingerprint(fields) !== baseline;

export const holdsItsOwner = (state: QuickDraftState): boolean => isDirty(state) || !!state.record?.pending;

/** A form that was sent or handed to a full editor takes no more input. */
export const isGivenAway = (record: MainPublishRecord | null): boolean =>
  !!(record?.pending || record?.fullEditor);

/** The saved draft that this community's quick form can restore. The journal's counts only before any other. */
export function savedFields(
  { record, editable }: Pick<QuickDraftState, 'record' | 'editable'>,
  communityId: string,
): MainPublishFields | null {
  if (!editable) return legacyEditableFields(record);
  const { value } = editable;
  return editable.communityId === communityId && value?.editor === 'quick' ? value.fields : null;
}

/** What lasts for as long as the form is there. */
export const createQuickDraftStore = (owner: string) => ({
  ...createViewState(initialState(owner)),
  operations: createOperations(writeFailure('操作未完成，请保留输入并重试')),
});
export type QuickDraftStore = ReturnType<typeof createQuickDraftStore>;
