import { createViewState } from '../../core/createViewState';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { authoringCreationUnavailable } from './creationRelease';
import type {
  AuthoringCreationOutcome,
  AuthoringCreationRecovery,
} from './journal/createAuthoringCreationRecovery';

export interface CreationBindingState {
  /** The journal has been read. */
  ready: boolean;
  busy: boolean;
  outcome: AuthoringCreationOutcome;
  failure: string;
  /** The last lookup found no creation under the recorded key. */
  foundNothing: boolean;
}

/** What a form shows of its creation during one stay in the foreground. Without a client it stays closed. */
export function createCreationBinding(client: AuthoringCreationRecovery | null, isCurrent: () => boolean) {
  const { getSnapshot, subscribe, change } = createViewState<CreationBindingState>({
    ready: false,
    busy: false,
    outcome: { stage: 'empty', record: null, subject: null },
    failure: '',
    foundNothing: false,
  });

  function show(next: Partial<CreationBindingState>): void {
    if (isCurrent()) change(next);
  }

  /** Another form may have ended the recorded creation, or begun one. What is confirmed here stays so. */
  async function lookAgain(): Promise<void> {
    const seen = getSnapshot();
    if (!client || !seen.ready || seen.busy) return;
    const outcome = await client.restore().catch(() => seen.outcome);
    const isOther = outcome.record?.creationRequestKey !== seen.outcome.record?.creationRequestKey;
    if (isOther && getSnapshot() === seen) show({ outcome, failure: '', foundNothing: false });
  }

  async function run(operation: (client: AuthoringCreationRecovery) => Promise<AuthoringCreationOutcome>) {
    if (!client || getSnapshot().busy || !isCurrent()) return null;
    change({ busy: true, foundNothing: false });
    try {
      const outcome = await operation(client);
      show({ ready: true, busy: false, outcome, failure: '' });
      return isCurrent() ? outcome : null;
    } catch (error) {
      show({ busy: false, failure: mobileErrorMessage(error, '原创建请求未完成，请保留记录') });
      return null;
    }
  }

  return {
    getSnapshot,
    subscribe,
    enabled: client?.enabled ?? false,
    open() {
      client?.restore().then(
        (outcome) => show({ ready: true, outcome }),
        (error: unknown) => show({ failure: mobileErrorMessage(error, '创建记录暂时无法读取') }),
      );
      return () => {};
    },
    lookAgain,
    /** Answers what was created, and null for as long as that isn't confirmed. */
    submit: async (body: object) => (await run(({ create }) => create(body)))?.subject ?? null,
    recover: async () => {
      const outcome = await run(({ lookup }) => lookup());
      if (outcome?.stage === 'pending') show({ foundNothing: true });
      return outcome;
    },
    acknowledge: async (): Promise<boolean> => {
      const key = getSnapshot().outcome.record?.creationRequestKey;
      return key !== undefined && (await run(({ acknowledge }) => acknowledge(key)))?.stage === 'empty';
    },
  };
}

export function creationMessage({ failure, outcome, foundNothing }: CreationBindingState, isShut: boolean) {
  if (failure) return failure;
  if (isShut) return authoringCreationUnavailable + (outcome.record ? '原创建记录已保留，暂不能查询。' : '');
  if (!outcome.record) return '';
  return foundNothing
    ? '暂未查到原创建结果，原记录已保留。请稍后查询，不要重复创建。'
    : '原创建记录已保留，请先查询结果，不要重新创建。';
}
