/*
 * Ties an editor session to its screen: the store lasts while the editor is open, and the actions
 * are made anew for each lease. An active lease opens the editor, and leaving it interrupts what
 * is running. The returned flags join the store's state with the gate's and the route's focus, so
 * the form is held back for any of them.
 */
import { useEffect, useLayoutEffect } from 'react';

import { useLease } from '../../../core/currentness/useLease';
import { useScoped } from '../../../core/currentness/useScoped';
import { useViewState } from '../../../core/useController';
import { useSteadyCallback } from '../../../navigation/useSteadyCallback';
import { useIOSPanelBack, useIOSRouteFocus, useIOSUnsavedChanges } from '../../../ui/ios/routeContext';
import { useIOSPendingAction } from '../../../ui/useIOSPendingAction';
import type { ActivityContext } from '../managedActivity';
import type { IOSActivityDraft } from './activityDraft';
import { editorActions } from './session/editorActions';
import { createEditorStore, isDirty, isFormLocked, isLocalBusy } from './session/editorState';

export interface IOSActivityEditorProps {
  context: ActivityContext;
  contextVersion: string;
  /** Absent for a new activity. */
  activityId?: string;
  /** What the form of a new activity begins with. */
  initial?: IOSActivityDraft;
  onExit: () => void;
}

export function useActivityEditor({ context, contextVersion, activityId, ...host }: IOSActivityEditorProps) {
  const { token, accountId, communityId } = context;
  const { focused } = useIOSRouteFocus();
  const store = useScoped([], () => createEditorStore(communityId, activityId, host.initial));
  const state = useViewState(store);
  // A new activity has no id, so the community's id marks the gates' scope until `savedId` is set.
  const entityId = state.savedId || communityId;
  const scope = { accountId, sessionKey: token, entityId, contextVersion };
  const gate = useIOSPendingAction(scope);
  const perform = useSteadyCallback(gate.perform);
  const ask = useSteadyCallback(useIOSPendingAction(scope, { enabled: true }).perform);
  const onExit = useSteadyCallback(host.onExit);
  const lease = useLease([token, contextVersion], { active: focused, onLeave: store.interrupt });
  const actions = useScoped([lease], () =>
    editorActions({ store, context, activityId, isCurrent: lease.isCurrent, perform, ask, onExit }),
  );

  // `store.stop` is returned as the cleanup, so it runs when the lease is replaced or the editor
  // closes, not when the effect starts.
  useLayoutEffect(() => store.stop, [store, lease]);
  // What was read under another token or context version doesn't count any more. Layout effects
  // run before the effect below, so `actions.open` starts with the flag already cleared.
  useLayoutEffect(() => store.change({ editableRead: false }), [store, token, contextVersion]);
  useEffect(() => void (lease.active && actions.open()), [lease, actions]);
  // If focus is lost while the gate is submitting, the outcome may go unseen, so the form is
  // locked as unconfirmed.
  const lostFocusMidway = !focused && gate.phase === 'submitting';
  useEffect(() => {
    if (lostFocusMidway) store.change({ unconfirmed: true });
  }, [store, lostFocusMidway]);
  useIOSUnsavedChanges(isDirty(state) || state.unconfirmed);
  useIOSPanelBack(onExit);

  const waits = gate.pending || !focused;
  return {
    state,
    actions,
    store,
    activityId,
    pending: gate.pending,
    waits,
    busy: waits || isLocalBusy(state),
    locked: waits || isFormLocked(state),
  };
}
export type ActivityEditor = ReturnType<typeof useActivityEditor>;
