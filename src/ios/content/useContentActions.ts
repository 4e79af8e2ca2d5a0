/*
 * Drives the action panel of one content record: choosing an action, typing its reason, confirming
 * it, and asking about an earlier action whose result is open. No action or query can start until
 * the journal has been read; a pending entry in it then blocks new changes but not the query. Both
 * confirm and query run through perform, which hands what was observed to the props or reports a
 * lost right, and then has the journal read again.
 */
import { createViewState } from '../../core/createViewState';
import type { RunningOperation } from '../../core/currentness/createOperations';
import { useOperation } from '../../core/currentness/useOperation';
import { isConfirmed } from '../../core/isConfirmed';
import { userFacingError } from '../../core/messages/userFacing';
import { isAccessRefusal } from '../../core/request/apiError';
import { useController } from '../../core/useController';
import { useLatest } from '../../navigation/useLatest';
import {
  type ContentAction,
  contentActionLabel,
  contentActionNeedsReason,
  contentManagementWritesEnabled,
  REASON_WANTED,
  reasonFor,
} from './contentActionRules';
import { type ContentActionScope, executeContentAction, queryContentAction } from './contentActions';
import { contentManagementJournal, isPending } from './contentManagementJournal';
import type { ManagedContentRow } from './managedContentRows';
import { ManagedContentAccessError } from './readManagedContentPage';

export interface IOSContentManagementActionsProps {
  scope: ContentActionScope;
  row: ManagedContentRow;
  sourcePage: number;
  current: () => boolean;
  /** The reason that was typed for an action before, and what hears of each change. */
  reasonTypedFor: (action: ContentAction) => string;
  onReason: (action: ContentAction, reason: string) => void;
  onObserved: (row: ManagedContentRow, text: string, sourcePage: number) => void;
  onDenied: () => void;
}

interface PanelState {
  /**
   * True once the journal could be read; a later read that fails makes it false again, and with it
   * blocks both changes and queries.
   */
  ready: boolean;
  pending: boolean;
  journalError: string;
  menuOpen: boolean;
  /** The action that waits for its reason. */
  chosen: ContentAction | null;
  reason: string;
}

const UNREADABLE = '原操作记录无法读取，暂不能提交修改';

function createPanel(scope: ContentActionScope) {
  const unread = { ready: false, pending: false, journalError: '' };
  const view = createViewState<PanelState>({ ...unread, menuOpen: false, chosen: null, reason: '' });

  // Each read ends in one of two states: ready with pending known, or not ready with a sentence
  // that says why. Spreading unread first clears what the read before it left, such as an old
  // journalError.
  async function readJournal(sentenceFor: (failure: unknown) => string): Promise<void> {
    try {
      const { latest } = await contentManagementJournal(scope).read();
      view.change({ ...unread, ready: true, pending: isPending(latest) });
    } catch (failure) {
      view.change({ ...unread, journalError: sentenceFor(failure) });
    }
  }

  function open(): () => void {
    void readJournal((failure) => userFacingError(failure, UNREADABLE));
    return () => {};
  }

  return { ...view, open, readAgain: () => readJournal(() => UNREADABLE) };
}

/**
 * Resolves to the arguments of onObserved in their order, so that perform can spread them into the
 * callback.
 */
type Step = (
  signal: AbortSignal,
  isValid: () => boolean,
) => Promise<Parameters<IOSContentManagementActionsProps['onObserved']>>;

export function useContentActions(props: IOSContentManagementActionsProps) {
  const { scope, row, sourcePage } = props;
  const latest = useLatest(props);
  // As a string, equal values in newly built objects give the same key, while a row with another
  // status or text gives a new one.
  const operation = useOperation([JSON.stringify([scope, row, sourcePage])], {
    sentenceFor: (failure) => userFacingError(failure, '处理未完成，请查询原操作，不要重复提交'),
  });
  const { busy, asking, isCurrent, say } = operation;
  const [state, panel] = useController(() => createPanel(scope), [isCurrent]);
  const { ready, pending, reason } = state;
  const isReady = () => ready && isCurrent() && latest.current.current();
  // Here ready, pending and busy are the values of one render, while the current() of the latest
  // props is asked at the moment of the call.
  const mayChange = () => isReady() && !pending && !busy && contentManagementWritesEnabled();

  async function perform(running: RunningOperation, step: Step): Promise<void> {
    const isValid = () => running.isCurrent() && latest.current.current();
    try {
      const observed = await step(running.signal, isValid);
      if (isValid()) latest.current.onObserved(...observed);
    } catch (failure) {
      // A failure that comes after the step has lost its validity is dropped. One about access
      // goes to onDenied, and the rest are thrown on to the operation that runs the step.
      if (!isValid()) return;
      if (!(failure instanceof ManagedContentAccessError || isAccessRefusal(failure))) throw failure;
      latest.current.onDenied();
    } finally {
      // Runs after success and failure alike, since the step may have changed the journal. It asks
      // less than isValid does: the journal is read again even if the list no longer wants the
      // record.
      if (running.isCurrent()) await panel.readAgain();
    }
  }

  function confirm(action: ContentAction): void {
    if (!mayChange()) return;
    if (reasonFor(scope.kind, action, reason) === null) return say(REASON_WANTED, { failed: true });
    const label = contentActionLabel(action);
    const deletes = action === 'delete';
    const warning = deletes ? '删除后不能在此页恢复。' : '提交前会再次核对当前社群的管理权限。';
    const yes = { text: '确认', style: deletes ? 'destructive' : 'default' } as const;
    // After a yes, mayChange is asked once more, because the record may have left the list while
    // the dialog was open.
    void operation.askAndRun(
      async () => (await isConfirmed(`确认${label}？`, `${row.title}\n${warning}`, yes)) && mayChange(),
      (running) =>
        perform(running, async (...call) => {
          const done = await executeContentAction(scope, row, action, reason, sourcePage, ...call);
          return [done.row, `${label}已确认，列表已更新`, done.sourcePage];
        }),
    );
  }

  function query(): void {
    // A pending action doesn't stop a query, as this is the way to learn how that action ended.
    if (!isReady()) return;
    void operation.run((running) =>
      perform(running, async (...call) => {
        // The signal and isValid go before sourcePage here, but after it in executeContentAction.
        const found = await queryContentAction(scope, ...call, sourcePage);
        // Used only if the command isn't confirmed. The phase 'cancelled' means that nothing was
        // sent; with any other phase the result stays unknown.
        const unconfirmed =
          found.command.phase === 'cancelled'
            ? '原操作未发送，当前内容状态已更新'
            : '已读取当前状态；原操作结果仍未知，不会重复提交';
        return [found.row, found.confirmed ? '原操作已确认，列表已更新' : unconfirmed, found.sourcePage];
      }),
    );
  }

  function choose(action: ContentAction): void {
    if (!mayChange()) return;
    // An old message goes first. An action that needs a reason then waits in the panel with the
    // text typed for it before; any other goes straight to its dialog.
    say('');
    if (contentActionNeedsReason(scope.kind, action))
      panel.change({ chosen: action, reason: latest.current.reasonTypedFor(action) });
    else confirm(action);
  }

  function toggleMenu(): void {
    if (mayChange()) panel.change({ menuOpen: !state.menuOpen });
  }

  function typeReason(typed: string): void {
    // Typing is ignored while a dialog or a run is open, so the reason on screen stays the one
    // being confirmed.
    if (busy || asking || !state.chosen) return;
    panel.change({ reason: typed });
    // The text is also kept outside the panel, from where choose gets it back through
    // reasonTypedFor.
    latest.current.onReason(state.chosen, typed);
  }

  return { ...state, busy, failure: operation.message, confirm, query, choose, toggleMenu, typeReason };
}
