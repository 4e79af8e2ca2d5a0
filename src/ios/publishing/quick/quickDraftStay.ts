/*
 * Binds the form's state to the two device stores of one owner, loads them, and runs operations on
 * them. Loading fills the state unless another owner's input still holds it. An operation runs
 * only on loaded state; when it fails while still current, the stores are read again, so the state
 * shows what was really written before the user gets a message.
 */
import type { Operation } from '../../../core/currentness/createOperations';
import { ensure } from '../../../core/ensure';
import { readFailure } from '../../failureSentences';
import { isAgreed } from '../../forms/isAgreed';
import { mainEditableStorage } from '../drafts/mainEditableDraft';
import type { MainCreationScope } from './mainCreationReplies';
import { mainPublishStorage } from './mainPublishStorage';
import {
  holdsItsOwner,
  initialState,
  ownerOf,
  type QuickDraftState,
  type QuickDraftStore,
  showing,
} from './quickDraftState';

export interface QuickDraftInputs extends MainCreationScope {
  token: string;
  /** Whether the form is on the screen, in front, with this session. */
  isCurrent: () => boolean;
}

/** What an operation is given. Once it's no longer current, its `take` throws and so ends it. */
export interface QuickOperation {
  signal: AbortSignal;
  isCurrent: () => boolean;
  take: (found: Partial<QuickDraftState>) => void;
}

type Work = (operation: QuickOperation) => ReturnType<Operation>;

/**
 * Null stands for no record, and the journal's write takes it as revision 0.
 */
export const revisionOf = (record: { revision: number } | null) => record?.revision ?? null;

/** The two stores of one owner, and the way in which all operations on them are asked about and run. */
export function quickDraftStay(
  store: QuickDraftStore,
  { token, isCurrent: isShown, ...scope }: QuickDraftInputs,
) {
  const { getSnapshot: state, change } = store;
  const owner = ownerOf(scope);
  const journal = mainPublishStorage(scope);
  const slot = mainEditableStorage(scope.accountId, scope.kind);
  // Being on the screen isn't enough: the state may still belong to an earlier owner, whose input
  // must not be written to this owner's stores.
  const isCurrent = () => isShown() && state().owner === owner;
  const { run, askAndRun, say } = store.operations.under(isCurrent);

  async function readStores() {
    // A failed read of the editable draft becomes undefined, while null means there is none. A
    // failed read of the journal rejects the whole result.
    const [record, editable] = await Promise.all([journal.read(), slot.read().catch(() => undefined)]);
    return { record, editable: editable ?? null, editableReadable: editable !== undefined };
  }

  async function load(isLatest: () => boolean): Promise<void> {
    const tell = store.operations.under(isLatest).say;
    if (state().owner !== owner) {
      // Unsaved input or a pending creation of the earlier owner stays in the form, and nothing of
      // the new owner is loaded over it.
      if (holdsItsOwner(state())) return;
      change(initialState(owner));
      tell('');
    }
    // Until the read succeeds, `perform` and `confirmAndPerform` do nothing.
    change({ loaded: false });
    try {
      const found = await readStores();
      if (!isLatest()) return;
      // Fields given to a full editor are shown as saved. Otherwise loading leaves the form's own
      // fields alone.
      const handedOver = found.record?.fullEditor && found.record.fields;
      change({ ...found, loaded: true, ...(handedOver && showing(handedOver)) });
      if (!found.editableReadable)
        tell('可编辑草稿暂无法读取，原创建记录仍保留，请重新读取；待核对记录仍可查询');
    } catch (error) {
      tell(readFailure('本机草稿暂时无法读取，请保留原记录并重试')(error));
    }
  }

  const guarded =
    (work: Work): Operation =>
    async (running) => {
      function take(found: Partial<QuickDraftState>): void {
        ensure(running.isCurrent(), '页面或账号已变化，请保留原记录');
        change(found);
      }
      try {
        return await work({ ...running, take });
      } catch (error) {
        // Nobody is left to tell, and `take` would throw.
        if (!running.isCurrent()) return;
        // Only the record knows whether a request may have left.
        take(await readStores().catch(() => ({ loaded: false })));
        // A pending creation outranks the error itself, because the request may have succeeded. If
        // the stores couldn't be read, the state is marked as not loaded, which blocks further
        // operations until a load succeeds.
        if (state().record?.pending) return '这次提交结果尚待核对，原草稿已保留，请不要重复发布';
        throw error;
      }
    };

  async function perform(work: Work): Promise<void> {
    if (state().loaded) await run(guarded(work));
  }

  async function confirmAndPerform(title: string, message: string, work: Work): Promise<void> {
    // What the user agrees to is fixed before the question. If revision 4 was asked about and 5 is
    // there on the answer, or a field was edited, the work doesn't start.
    const subject = ({ fields, record, editable }: QuickDraftState) =>
      JSON.stringify([fields, revisionOf(record), revisionOf(editable)]);
    const asked = subject(state());
    if (!state().loaded) return;
    await askAndRun(
      () => isAgreed(title, message, '确认', '取消'),
      async (running) =>
        subject(state()) === asked ? guarded(work)(running) : '内容或草稿已变化，请重新确认',
    );
  }

  return { scope, token, state, journal, slot, isCurrent, say, load, perform, confirmAndPerform };
}
export type QuickDraftStay = ReturnType<typeof quickDraftStay>;
