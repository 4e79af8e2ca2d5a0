import { createViewState } from '../createViewState';

export interface OperationState {
  busy: boolean;
  /** The question before an operation is open. Nothing else starts meanwhile. */
  asking: boolean;
  message: string;
  /** The message tells of a failure. */
  failed: boolean;
  /** Where on the page the message belongs, by a name of the page's own. Empty for the usual line. */
  place: string;
}

export interface RunningOperation {
  signal: AbortSignal;
  /** False once the operation was stopped or its lease has ended. Ask after each `await`. */
  isCurrent: () => boolean;
}

/** The sentence that it answers is shown; without one, whatever it has said stays. */
export type Operation = (running: RunningOperation) => Promise<string | void>;

export type SentenceFor = (error: unknown) => string;

export interface OperationActions {
  /** Does nothing while another operation runs or asks. Never fails: the message tells what went wrong. */
  run: (operation: Operation, sentenceFor?: SentenceFor) => Promise<void>;
  /** Runs the operation after a yes, unless the lease has ended while the question was open. */
  askAndRun: (ask: () => Promise<boolean>, operation: Operation, sentenceFor?: SentenceFor) => Promise<void>;
  /** Shows a sentence; the empty one takes the message away. */
  say: (message: string, options?: { failed?: boolean; place?: string }) => void;
  /** Aborts the running operation and makes room for the next. Its outcome is never shown. */
  stop: () => void;
}

/** One operation at a time, with one line for its outcome. Screens take it through `useOperation`. */
export function createOperations(usualSentence: SentenceFor) {
  const idle = { busy: false, asking: false };
  const silent = { message: '', failed: false, place: '' };
  const { getSnapshot, subscribe, change } = createViewState<OperationState>({ ...idle, ...silent });
  let running: AbortController | null = null;
  let unseen: AbortController | null = null;

  function stop(): void {
    const stopped = running;
    if (!stopped) return;
    running = null;
    stopped.abort();
    change(idle);
  }

  /** What a caller may do for as long as its lease holds. */
  function under(holdsLease: () => boolean): OperationActions {
    async function start(
      ask: (() => Promise<boolean>) | null,
      operation: Operation,
      sentenceFor: SentenceFor,
    ) {
      if (running || !holdsLease()) return;
      const own = (running = new AbortController());
      const isCurrent = () => own !== unseen && !own.signal.aborted && holdsLease();
      let outcome: Partial<OperationState> = {};
      try {
        if (ask) {
          change({ asking: true });
          if (!(await ask()) || !isCurrent()) return;
        }
        change({ busy: true, asking: false, ...silent });
        const message = await operation({ signal: own.signal, isCurrent });
        if (typeof message === 'string') outcome = { ...silent, message };
      } catch (error) {
        if (isCurrent()) outcome = { ...silent, message: sentenceFor(error), failed: true };
      } finally {
        if (running === own) {
          running = null;
          change({ ...idle, ...(isCurrent() && outcome) });
        }
      }
    }

    return {
      run: (operation, sentenceFor = usualSentence) => start(null, operation, sentenceFor),
      askAndRun: (ask, operation, sentenceFor = usualSentence) => start(ask, operation, sentenceFor),
      say(message, options) {
        if (holdsLease()) change({ ...silent, ...options, message });
      },
      stop() {
        if (holdsLease()) stop();
      },
    };
  }

  /**
   * Stops what runs and shows the sentence that `sentenceAfter` chooses for the state that was cut short. Without
   * `aborts`, only a question ends: an operation goes on, and its outcome isn't shown.
   */
  function interrupt(
    sentenceAfter?: (state: OperationState) => string | void,
    { aborts } = { aborts: true },
  ): void {
    const before = getSnapshot();
    if (aborts || before.asking) stop();
    else unseen = running;
    const message = sentenceAfter?.(before) ?? '';
    const { failed, place } = message === before.message ? before : silent;
    change({ message, failed, place });
  }

  return { getSnapshot, subscribe, under, stop, interrupt };
}
