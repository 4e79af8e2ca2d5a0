import type { Operation, RunningOperation, SentenceFor } from '../../../core/currentness/createOperations';
import { createPageWork } from '../../../core/currentness/createPageWork';
import { ensure } from '../../../core/ensure';
import { type FinancialSession, verifyAccess } from '../../../core/finance/financialRequest';
import { sendAnnounced } from '../../../core/journal/announce';
import { isRefusal } from '../../../core/request/apiError';
import { deviceCrypto } from '../../../platform/deviceCrypto';
import { readFailure } from '../../failureSentences';
import type { WithdrawalKind } from './earningsReads';
import { parseApplicationAmount } from './parseApplicationAmount';
import {
  checkWithdrawalEligibility,
  isClosed,
  queryWithdrawal,
  readWithdrawalContext,
  submitWithdrawal,
  type Withdrawal,
  type WithdrawalContext,
} from './withdrawalClient';
import { type PendingWithdrawal, type WithdrawalDraft, withdrawalDraftStore } from './withdrawalDraftStore';

export const CONFIRMATIONS = [
  '确认使用本人对应的实名主体与收款账户',
  '理解税务审核和到账差异，不把申请金额当作到账金额',
  '仅处理这一笔原请求，不重复申请或自动拆单',
];

const unsureSentence = readFailure('结果尚未确认，请保留草稿并核对原请求，不要重复申请');
const refusedSentence = readFailure('信息未能提交，请检查填写内容后再试');

interface ApplicationState {
  draft: WithdrawalDraft;
  /** The draft as it was last read or written. */
  saved: WithdrawalDraft;
  loaded: boolean;
  context: WithdrawalContext | null;
  application: Withdrawal | null;
  /** What the last check has passed, and which of the confirmations were given for it. */
  prepared: { amountMinor: number; signature: string; confirmed: boolean[] } | null;
}

const signatureOf = ({ earnings, kyc, capability }: WithdrawalContext) =>
  JSON.stringify([earnings, kyc, capability]);

export function createWithdrawalApplication(
  scope: FinancialSession,
  kind: WithdrawalKind,
  writesEnabled: boolean,
) {
  const store = withdrawalDraftStore(scope, kind);
  const empty: WithdrawalDraft = { version: 1, accountId: scope.accountId, kind, amount: '', pending: null };
  const unread = { context: null, application: null, prepared: null };
  const page = createPageWork<ApplicationState>(
    { draft: empty, saved: empty, loaded: false, ...unread },
    {
      sentenceFor: unsureSentence,
      begin: () => void page.run(load, () => '本机原申请记录无法读取，请保留记录并联系支持，暂不新建申请'),
      end() {
        change(unread);
      },
    },
  );
  const { state, change } = page;

  const run = async (operation: Operation, sentenceFor?: SentenceFor) =>
    state().loaded ? page.run(operation, sentenceFor) : undefined;
  const readContext = ({ signal, isCurrent }: RunningOperation) =>
    readWithdrawalContext(scope, kind, signal, isCurrent);

  async function persist(draft: WithdrawalDraft, running: RunningOperation, replacePending = false) {
    await store.write(draft, replacePending);
    // A stopped operation has still written. The page must know its request, or no later draft could be saved.
    const { amount } = running.isCurrent() ? draft : state().draft;
    change({ draft: { ...draft, amount }, saved: draft });
  }

  async function showContext(running: RunningOperation): Promise<void> {
    const context = await readContext(running);
    if (running.isCurrent()) change({ context, prepared: null });
  }

  async function showApplication({ signal, isCurrent }: RunningOperation): Promise<void> {
    const { pending } = state().draft;
    if (!pending?.withdrawalId) return;
    const application = await queryWithdrawal(scope, kind, pending, signal, isCurrent);
    if (isCurrent()) change({ application });
  }

  async function load(running: RunningOperation): Promise<void> {
    if (!state().loaded) {
      const draft = (await store.read()) ?? empty;
      if (!running.isCurrent()) return;
      change({ draft, saved: draft, loaded: true });
    }
    const failed = (fallback: string) => (error: unknown) => {
      if (running.isCurrent()) page.say(readFailure(fallback)(error));
    };
    await Promise.all([
      showContext(running).catch(failed('申请条件暂时无法读取，请保留草稿后重试')),
      showApplication(running).catch(failed('原申请状态尚未确认，请重试查询，不要另开新单')),
    ]);
  }

  async function check(running: RunningOperation): Promise<void> {
    const { draft } = state();
    const amountMinor = draft.pending?.amountMinor ?? parseApplicationAmount(draft.amount);
    const context = await readContext(running);
    if (!draft.pending) checkWithdrawalEligibility(context, kind, amountMinor);
    if (running.isCurrent()) await persist(state().draft, running);
    if (!running.isCurrent()) return;
    const confirmed = CONFIRMATIONS.map(() => false);
    change({ context, prepared: { amountMinor, signature: signatureOf(context), confirmed } });
  }

  async function submit(amountMinor: number, signature: string, running: RunningOperation) {
    const { signal, isCurrent } = running;
    const context = await readContext(running);
    if (!isCurrent()) return;
    if (signatureOf(context) !== signature) {
      change({ context, prepared: null });
      throw new Error('申请条件已变化，请重新核对后再确认');
    }
    const earlier = state().draft;
    if (!earlier.pending) checkWithdrawalEligibility(context, kind, amountMinor);
    const pending: PendingWithdrawal = earlier.pending ?? {
      idempotencyKey: `ios-withdraw-${kind}:${deviceCrypto.randomUuid()}`,
      amountMinor,
      withdrawalId: null,
      requestedAt: new Date().toISOString(),
    };
    const draft = { ...earlier, pending };
    const application = await sendAnnounced({
      async write() {
        await persist(draft, running);
        await verifyAccess(scope, signal, 'account', isCurrent);
      },
      send: () => submitWithdrawal(scope, kind, pending, signal, writesEnabled, isCurrent),
      async takeBack() {
        // A request that had been sent before may have arrived then, whatever the server says now.
        if (earlier.pending) return;
        // Another page of this account may have written its own request first.
        const stored = await store.read();
        if (stored?.pending?.idempotencyKey === pending.idempotencyKey) await persist(earlier, running, true);
      },
      check: () => ensure(isCurrent(), '本次提交已停止，请核对原请求'),
    });
    await persist({ ...draft, pending: { ...pending, withdrawalId: application.id } }, running);
    if (isCurrent()) change({ application, prepared: null });
    return '已取得原申请记录，当前状态以本页查询为准，不代表资金已到账';
  }

  async function startOver(pending: PendingWithdrawal, running: RunningOperation): Promise<void> {
    const application = await queryWithdrawal(scope, kind, pending, running.signal, running.isCurrent);
    if (!isClosed(application)) throw new Error('原申请仍待处理，请先核对原申请');
    await persist(empty, running, true);
    if (running.isCurrent()) change({ application: null, prepared: null });
  }

  return {
    ...page.view,
    isShown: page.isShown,
    type: (amount: string) => change({ draft: { ...state().draft, amount }, prepared: null }),
    toggle(place: number): void {
      const { prepared } = state();
      if (!prepared) return;
      const confirmed = prepared.confirmed.map((given, at) => (at === place ? !given : given));
      change({ prepared: { ...prepared, confirmed } });
    },
    save: () =>
      run(async (running) => {
        await persist(state().draft, running);
        return '本机草稿已保留，尚未因此提交申请';
      }),
    check: () => run(check),
    async confirm(): Promise<void> {
      const { prepared } = state();
      if (!writesEnabled || !prepared?.confirmed.every(Boolean)) return;
      await run(
        (running) => submit(prepared.amountMinor, prepared.signature, running),
        (error) => (isRefusal(error) && !state().draft.pending ? refusedSentence : unsureSentence)(error),
      );
    },
    refresh: () =>
      run(async (running) => {
        await showApplication(running);
        await showContext(running);
      }),
    async next(): Promise<void> {
      const { pending } = state().draft;
      if (pending?.withdrawalId) await run((running) => startOver(pending, running));
    },
    stop(): void {
      page.stop();
      change({ prepared: null });
      page.say('已停止本次处理，原请求仍保留；如已提交，不代表撤销申请');
    },
  };
}
