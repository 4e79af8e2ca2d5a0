import { checkedAfter } from '../../../core/currentness/checkedAfter';
import { ensure } from '../../../core/ensure';
import { isSameJsonText } from '../../../core/json';
import type { BusinessActionSlot } from '../businessActionStorage';
import type { DraftFields } from '../createDraftForm';
import {
  type ManagedClient,
  type ManagedDraft,
  managedDraftOf,
  type ManagedPlan,
  type ManagedPorts,
  NO_RECEIPT,
  NOT_OPEN,
  oneManagedWrite,
  PLAN_CHANGED,
  PREVIEW_FIRST,
  STILL_PENDING,
  UNCONFIRMED,
} from './managedDraft';

export interface ManagedMutationPorts extends ManagedPorts, BusinessActionSlot {
  /** The server's record with this id, or null. */
  lookup: (plan: ManagedPlan, id: string) => Promise<unknown>;
  /** The id of the record that the reply names. */
  receipt: (plan: ManagedPlan, reply: unknown) => string;
  confirmed: (plan: ManagedPlan, id: string, record: unknown) => boolean;
}

/** Sends exactly the previewed plan, once, and counts it as done when the record reads back as planned. */
export function createManagedMutation(ports: ManagedMutationPorts): ManagedClient {
  const { accountId, scope } = ports;
  const check = () => ensure(ports.current(), '账号或页面已变化，请重新打开');
  const step = checkedAfter(check);

  function requireEnabled(): void {
    check();
    ensure(ports.enabled(), NOT_OPEN);
  }

  async function read(): Promise<ManagedDraft | null> {
    check();
    const stored = await step(ports.read());
    const foreign = () => new Error('草稿不属于当前账号或页面');
    return stored === null ? null : managedDraftOf(accountId, scope).require(stored, foreign);
  }

  async function store(fields: DraftFields, state?: Partial<ManagedDraft>): Promise<ManagedDraft> {
    const idle = { plan: null, pending: false, receiptId: null };
    const draft: ManagedDraft = { version: 1, accountId, scope, fields, ...idle, ...state };
    await step(ports.write(draft));
    return draft;
  }

  async function verify({ plan, receiptId }: ManagedDraft): Promise<unknown> {
    ensure(plan && receiptId, NO_RECEIPT);
    const found = await step(ports.lookup(plan, receiptId));
    ensure(ports.confirmed(plan, receiptId, found), UNCONFIRMED);
    await store({}, { receiptId });
    return found;
  }

  const alone = oneManagedWrite([accountId, scope], requireEnabled);
  const authorized = (operation: (draft: ManagedDraft | null) => Promise<unknown>) =>
    alone(async () => {
      await step(ports.authorize());
      return operation(await read());
    });

  return {
    read,

    async save(fields) {
      ensure(!(await read())?.pending, '原操作仍待核对，请勿覆盖草稿');
      await store(fields);
    },

    async preview(fields) {
      requireEnabled();
      ensure(!(await read())?.pending, '请先查询原操作结果');
      await step(ports.authorize());
      const plan = await step(ports.prepare(fields));
      await store(fields, { plan });
      return plan;
    },

    submit: (fields) =>
      authorized(async (draft) => {
        ensure(!draft?.pending, STILL_PENDING);
        ensure(draft?.plan, PREVIEW_FIRST);
        const plan = await step(ports.prepare(fields));
        ensure(isSameJsonText(plan, draft.plan), PLAN_CHANGED);
        const { path, method, body, originalId } = plan;
        await store(fields, { plan, pending: true, receiptId: originalId });
        const reply = await step(ports.request(path, { method, body: JSON.stringify(body), retryCount: 0 }));
        return verify(await store(fields, { plan, pending: true, receiptId: ports.receipt(plan, reply) }));
      }),

    recover: () => authorized(async (draft) => (draft?.pending ? verify(draft) : null)),
  };
}
