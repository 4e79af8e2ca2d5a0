import { ensure } from '../../../../core/ensure';
import type { ApiRequestOptions } from '../../../../core/request/apiClient';
import type { PendingActionHandle } from '../../../../ui/useIOSPendingAction';
import { operationRequests } from '../../../operationRequests';
import { mainEditableStorage } from '../../../publishing/drafts/mainEditableDraft';
import { type ActivityContext, activityPath, requireManagedActivity } from '../../managedActivity';
import { verifyActivityWrite } from '../../verifyActivityWrite';
import { activityAuthorDraftStorage } from '../drafts/activityAuthorDraftStorage';
import { activityEditDraftStorage } from '../drafts/activityEditDraftStorage';
import type { EditorState, EditorStore } from './editorState';

export interface EditorInputs {
  store: EditorStore;
  context: ActivityContext;
  activityId: string | undefined;
  isCurrent: () => boolean;
  /** The gate of the server's writes, which asks nothing. */
  perform: PendingActionHandle['perform'];
  /** The gate of the phone's drafts, which asks first where a question is given. */
  ask: PendingActionHandle['perform'];
  onExit: () => void;
}

function operationUnder({ context, store, isCurrent: isStaying }: EditorInputs, signal: AbortSignal) {
  const isCurrent = () => !signal.aborted && isStaying();
  const send = operationRequests(context, signal, isCurrent);
  /** Requests an activity, or a write that answers with it. */
  const request = async (id: string, path: string, options?: ApiRequestOptions) =>
    requireManagedActivity(await send(path, options), context, id);

  return {
    signal,
    isCurrent,
    request,
    read: (id: string) => request(id, activityPath(id, 'manage')),
    verify: () => verifyActivityWrite(context, signal, isCurrent),
    /** An operation that is no longer current ends here, unseen. */
    change(next: Partial<EditorState>): void {
      ensure(isCurrent(), '当前活动页面已变化');
      store.change(next);
    },
  };
}
export type EditorOperation = ReturnType<typeof operationUnder>;

/** What the editor's operations have to work with during one lease. */
export function editorStay(inputs: EditorInputs) {
  const { store, context, activityId, isCurrent, perform, ask } = inputs;
  const { accountId, communityId } = context;
  const state = store.getSnapshot;
  const change = (next: Partial<EditorState>) => isCurrent() && store.change(next);
  const isIdle = () => isCurrent() && !state().running && !state().usesDevice;

  /** The gate's yes counts only for the form as it was when the question was asked. */
  const passing =
    (gate: PendingActionHandle['perform']): PendingActionHandle['perform'] =>
    (action, question) => {
      const { draft } = state();
      return gate(async () => (isCurrent() && state().draft === draft ? action() : undefined), question);
    };

  return {
    ...inputs,
    state,
    change,
    isIdle,
    authorSlot: activityAuthorDraftStorage(accountId, communityId),
    /** An activity that is created inside the editor has none. */
    editSlot: activityId ? activityEditDraftStorage(accountId, communityId, activityId) : null,
    editableSlot: mainEditableStorage(accountId, 'activity'),

    /** Runs the one server operation. `failed` says what a failure changes. */
    async operate(
      kind: NonNullable<EditorState['running']>,
      body: (operation: EditorOperation) => Promise<void>,
      failed: (error: unknown) => Partial<EditorState> | Promise<Partial<EditorState>>,
    ): Promise<void> {
      if (!isIdle()) return;
      const operation = operationUnder(inputs, store.begin(kind));
      try {
        await body(operation);
      } catch (error) {
        const outcome = operation.isCurrent() ? await failed(error) : {};
        if (operation.isCurrent()) store.change(outcome);
      } finally {
        if (!operation.signal.aborted) store.change({ running: null });
      }
    },

    /** Runs one piece of work on the phone's drafts, all of whose failures look the same. */
    async onDevice(body: () => Promise<void>, failed: Partial<EditorState>): Promise<void> {
      if (!isIdle()) return;
      store.change({ usesDevice: true });
      await body().catch(() => change(failed));
      change({ usesDevice: false });
    },

    gated: passing(perform),
    asked: passing(ask),
  };
}
export type EditorStay = ReturnType<typeof editorStay>;
