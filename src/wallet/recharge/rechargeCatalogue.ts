import { fault } from '../../core/ensure';
import { isVersionedUuid } from '../../core/ids';
import { isRecord, isSafeInteger, type JsonRecord } from '../../core/json';
import { customRechargeMinor, isRechargePrice } from '../../core/money';
import { type Checked, is } from '../../core/shape';

export function rechargeRecord(value: unknown): JsonRecord {
  if (!isRecord(value)) throw new Error('充值响应格式无效');
  return value;
}

/** Packs, purchases, payment orders and attempts all have such an id. */
export function rechargeId(value: unknown): string {
  if (!isVersionedUuid(value)) throw new Error('充值标识无效');
  return value;
}

const pack = is.record({
  id: is.readBy(rechargeId),
  name: is.string,
  priceMinor: isRechargePrice,
  diamondAmount: is.integer(1),
  active: is.boolean,
  developmentDefault: is.equal(false),
});
export type RechargePack = Checked<typeof pack>;

export const readRechargePack = (reply: unknown): RechargePack =>
  pack.require(rechargeRecord(reply), fault('充值套餐未通过校验'));

const customTerms = is
  .record({
    packId: is.readBy(rechargeId),
    minimumMinor: isRechargePrice,
    maximumMinor: isRechargePrice,
    /** The step between two amounts, counted from the minimum. */
    incrementMinor: is.integer(1).where((minor) => minor % 100 === 0),
    diamondsPerYuan: is.integer(1),
  })
  .where(({ minimumMinor, maximumMinor }) => minimumMinor <= maximumMinor);

export interface RechargeOptions {
  policyVersion: string;
  /** The terms on which the member may name an amount; null where only packs are sold. */
  custom: Checked<typeof customTerms> | null;
}

export function readRechargeOptions(reply: unknown): RechargeOptions {
  const { policyVersion, custom } = rechargeRecord(reply);
  if (typeof policyVersion !== 'string' || !policyVersion) throw new Error('充值规则版本缺失');
  if (custom === null) return { policyVersion, custom };
  const invalid = fault('自定义充值规则无效');
  return { policyVersion, custom: customTerms.require(rechargeRecord(custom), invalid) };
}

const selection = is
  .exact({
    packId: is.string,
    priceMinor: isRechargePrice,
    diamondAmount: is.integer(1),
    /** The price again, when the member named it. */
    amountMinor: is.optional(is.integer()),
  })
  .where(({ priceMinor, amountMinor = priceMinor }) => amountMinor === priceMinor);
export type RechargeSelection = Checked<typeof selection>;

export function checkRechargeSelection(value: unknown): RechargeSelection {
  rechargeId(rechargeRecord(value).packId);
  return selection.require(value, fault('充值金额选择无效'));
}

export function packSelection({ id, priceMinor, diamondAmount }: RechargePack): RechargeSelection {
  return { packId: id, priceMinor, diamondAmount };
}

/** What a typed amount buys, or null when it isn't sold. */
export function customRechargeSelection(text: string, { custom }: RechargeOptions): RechargeSelection | null {
  const amountMinor = customRechargeMinor(text);
  if (!custom || amountMinor === null) return null;
  const diamondAmount = (amountMinor / 100) * custom.diamondsPerYuan;
  if (
    amountMinor < custom.minimumMinor ||
    amountMinor > custom.maximumMinor ||
    (amountMinor - custom.minimumMinor) % custom.incrementMinor !== 0 ||
    !isSafeInteger(diamondAmount)
  ) {
    return null;
  }
  return { packId: custom.packId, amountMinor, priceMinor: amountMinor, diamondAmount };
}
