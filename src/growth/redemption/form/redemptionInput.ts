import type { RedemptionChoice } from '../redemptionChoices';
import {
  type RedemptionAction,
  redemptionDiscountBps,
  type RedemptionIntent,
  type RedemptionKind,
} from '../redemptionIntent';
import { isBlocking, type StoredRedemption } from '../redemptionRecord';

const WEEK_MS = 604_800_000;

/** What a form is for. Only one that disables has a batch. */
export interface RedemptionTask {
  action: RedemptionAction;
  batchId: string;
}

/** What the operator has chosen and typed. */
export interface RedemptionInput {
  kind: RedemptionKind;
  selection: RedemptionChoice | null;
  ticket: RedemptionChoice | null;
  promoter: RedemptionChoice | null;
  discount: string;
  quantity: string;
  validFrom: string;
  validUntil: string;
}

export const firstInput = (now: number): RedemptionInput => ({
  kind: 'course',
  selection: null,
  ticket: null,
  promoter: null,
  discount: '100',
  quantity: '1',
  validFrom: new Date(now).toISOString(),
  validUntil: new Date(now + WEEK_MS).toISOString(),
});

export function intentOf(input: RedemptionInput, { action, batchId }: RedemptionTask): RedemptionIntent {
  const { kind, selection, ticket, promoter, discount, quantity, validFrom, validUntil } = input;
  if (!selection) throw new Error('请选择兑换对象或有效兑换码');
  if (action === 'disable') return { action, batchId, codeId: selection.id };
  if (!/^[1-9]\d{0,2}$/.test(quantity)) throw new Error('请输入1–500的整数数量');
  return {
    action,
    input: {
      kind,
      targetId: selection.id,
      ...(kind === 'activity' && { targetOptionId: ticket?.id ?? '' }),
      ...(promoter && { promoterUserId: promoter.id }),
      discountBps: redemptionDiscountBps(discount),
      quantity: Number(quantity),
      validFrom,
      validUntil,
    },
  };
}

/** All batches share one record, and what became of another one's code says nothing in this form unless it's open. */
export const concernsTask = (record: StoredRedemption, { batchId }: RedemptionTask): boolean =>
  isBlocking(record) || record.intent.action === 'create' || record.intent.batchId === batchId;

/** The input behind an operation that was previewed and never sent. The journal keeps no names. */
export function inputOf(intent: RedemptionIntent, { batchId }: RedemptionTask): Partial<RedemptionInput> {
  if (intent.action === 'disable') {
    return intent.batchId === batchId ? { selection: { id: intent.codeId, title: '上次选择的兑换码' } } : {};
  }
  const { kind, targetId, targetOptionId, promoterUserId, discountBps, quantity, validFrom, validUntil } =
    intent.input;
  return {
    kind,
    selection: { id: targetId, title: '上次选择的兑换内容' },
    ticket: targetOptionId ? { id: targetOptionId, title: '上次选择的票种' } : null,
    promoter: promoterUserId ? { id: promoterUserId, title: '上次选择的推广员' } : null,
    discount: String(discountBps / 100),
    quantity: String(quantity),
    validFrom,
    validUntil,
  };
}
