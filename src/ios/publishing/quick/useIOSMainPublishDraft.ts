/*
 * Connects the quick form's store to React and returns its state, its actions and the flags the
 * screen needs. The store lives as long as the form, while the actions are made anew for each
 * lease, that is whenever the owner, session, activity or reload count changes. New actions bring
 * a new load function, which makes the effect read the stores again. So the state may belong to an
 * earlier owner for a while, which the returned flags report.
 */
import { useLayoutEffect, useReducer } from 'react';

import { useLease } from '../../../core/currentness/useLease';
import { useScoped } from '../../../core/currentness/useScoped';
import { isSameJsonText } from '../../../core/json';
import { useViewState } from '../../../core/useController';
import { isInForeground } from '../../../platform/foreground';
import { mainCreationFlags } from '../creationPolicy';
import { claimFullEditor, remove, restore, save, startNew } from './keepQuickDraft';
import type { MainCreationScope } from './mainCreationReplies';
import { emptyMainPublishFields, type MainPublishFields, mainPublishFingerprint } from './mainPublishFields';
import { publish, queryOriginal } from './publishQuickForm';
import {
  createQuickDraftStore,
  holdsItsOwner,
  initialState,
  isDirty,
  isGivenAway,
  ownerOf,
  savedFields,
} from './quickDraftState';
import { quickDraftStay } from './quickDraftStay';

interface Options extends MainCreationScope {
  enabled: boolean;
  /** The form is the one on the screen. Operations need that, loading doesn't. */
  active: boolean;
  token: string;
  contextVersion: string;
}

/** One quick form: its fields, its draft on the phone, its journalled creation and its way into the full editor. */
export function useIOSMainPublishDraft({ enabled, active, token, contextVersion, ...scope }: Options) {
  const owner = ownerOf(scope);
  // The empty list keeps one store through a change of account or community, so unsaved input
  // survives it.
  const store = useScoped([], () => createQuickDraftStore(owner));
  const { operations } = store;
  // The count has no meaning of its own; raising it renews the lease and so triggers a load.
  const [reloads, reload] = useReducer((count: number) => count + 1, 0);
  const lease = useLease([owner, token, contextVersion, enabled, active, reloads], {
    active: enabled && active,
    onLeave: operations.stop,
  });

  const { load, ...actions } = useScoped([lease], () => {
    const stay = quickDraftStay(store, { ...scope, token, isCurrent: lease.isCurrent });
    // `publish` checks the input and may show a message before its question is asked, so it is
    // held back while an operation runs or a question is open.
    const isIdle = () => !operations.getSnapshot().busy && !operations.getSnapshot().asking;
    return {
      load: stay.load,
      save: () => void save(stay),
      restore: () => void restore(stay),
      remove: () => void remove(stay),
      publish: () => void (isIdle() && publish(stay)),
      queryOriginal: () => void queryOriginal(stay),
      startNew: () => void startNew(stay),
      claimFullEditor: (expectedFingerprint: string) => claimFullEditor(stay, expectedFingerprint),
      edit<Key extends keyof MainPublishFields>(key: Key, value: MainPublishFields[Key]): void {
        const { fields, record } = stay.state();
        // Input is dropped without a message when the form isn't current, is working, or was sent
        // or handed over. An open question doesn't block it.
        if (!stay.isCurrent() || operations.getSnapshot().busy || isGivenAway(record)) return;
        // An open question was about other input.
        operations.stop();
        store.change({ fields: { ...fields, [key]: value } });
      },
      // Gives up the form's input even if unsaved, and moves the state to the present owner.
      // Without that, `load` would keep refusing while the old input holds the form.
      resetForContext(): void {
        operations.interrupt();
        store.change(initialState(owner));
        reload();
      },
    };
  });

  // An empty account or community id names no owner, so no store is read for it.
  const mayLoad = enabled && scope.accountId !== '' && scope.communityId !== '';
  // Each run has its own isLatest, which the cleanup turns off, so a slow read of an earlier owner
  // can't write over a later one.
  useLayoutEffect(() => {
    let isLatest = true;
    if (mayLoad && isInForeground()) void load(() => isLatest);
    return () => {
      isLatest = false;
      operations.stop();
    };
  }, [load, mayLoad, operations]);

  const state = useViewState(store);
  const { busy, asking, message } = useViewState(operations);
  const { fields, record, editable, loaded } = state;
  const flags = mainCreationFlags();
  const hasSavedDraft = savedFields(state, scope.communityId) !== null;
  // Busy outranks an open question: the phase is working, then confirming, then idle.
  const waiting = asking ? 'confirming' : 'idle';
  return {
    ...state,
    ...actions,
    reload,
    message,
    phase: busy ? 'working' : waiting,
    canPublish: flags.publish && !record?.fullEditor,
    canRecover: flags.recovery,
    dirty: isDirty(state),
    hasInput: !isSameJsonText(fields, emptyMainPublishFields()),
    hasSavedDraft,
    foreignDraft: !!editable?.value && !hasSavedDraft,
    contextMismatch: state.owner !== owner && holdsItsOwner(state),
    locked: !loaded || state.owner !== owner || busy || isGivenAway(record),
    completed: !!record?.lastPublishedId && record.publishedFingerprint === mainPublishFingerprint(fields),
  } as const;
}
export type MainPublishDraft = ReturnType<typeof useIOSMainPublishDraft>;
