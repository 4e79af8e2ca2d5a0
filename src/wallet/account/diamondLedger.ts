/*
 * Checks raw ledger items against a fixed shape and gives the Chinese wording for each kind of
 * movement. The keys of the label table are also the list of types the shape accepts, so a new
 * kind is added in one place and is then both readable and labelled.
 */
import { isDateTime } from '../../core/dateTime';
import { labelFor } from '../../core/labels';
import { UserInputError } from '../../core/messages/inputErrors';
import { type Checked, is } from '../../core/shape';
import { isFilledText } from '../../core/text';

const LABELS = {
  purchase: '钻石充值',
  tip: '钻石打赏',
  tip_reversal: '打赏退回',
  paid_post: '付费图文解锁',
  course_purchase: '课程购买',
  community_plan_purchase: '社群年费/版本升级',
  course_refund: '课程退钻',
  purchase_reversal: '充值冲正',
  purchase_refund_reversal: '充值退款冲正',
  commerce_spend: '钻石消费',
  commerce_refund: '消费退回',
  bonus_grant: '赠钻入账',
  bonus_reversal: '赠钻冲正',
  admin_adjustment: '账户调整',
};
export type DiamondLedgerType = keyof typeof LABELS;

const ledgerEntry = is.record({
  id: isFilledText,
  type: is.keyOf(LABELS),
  delta: is.integer(),
  balanceAfter: is.integer(),
  /** The kind of record that moved the diamonds. */
  referenceType: isFilledText,
  referenceId: isFilledText,
  createdAt: isDateTime,
});

/** One movement of diamonds. */
export type DiamondLedgerEntry = Checked<typeof ledgerEntry>;

/**
 * One sentence stands for every way an item can fail the shape, from an unknown type to a
 * fractional delta.
 */
export const ledgerFault = () => new UserInputError('钻石明细暂不完整，请重新加载');

export const readAndroidDiamondTransaction = (item: unknown): DiamondLedgerEntry =>
  ledgerEntry.require(item, ledgerFault);

/**
 * Takes a type of unknown origin: whatever isn't one of the table's own keys, such as
 * 'constructor', gets the general wording.
 */
export function androidDiamondLedgerLabel(type: unknown): string {
  return labelFor(LABELS, type, '其他钻石变动');
}
