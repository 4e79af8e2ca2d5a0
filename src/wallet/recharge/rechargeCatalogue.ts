import { isVersionedUuid } from '../../core/ids';
import { isRecord, isSafeInteger, type JsonRecord } from '../../core/json';
import { customRechargeMinor, isRechargePrice } from '../../core/money';

export function rechargeRecord(value: unknown): JsonRecord {
  if (!isRecord(value)) throw new Error('充值响应格式无效');
  return value;
}

/** Packs, purchases, payment orders and attempts all have such an id. */
export function rechargeId(value: unknown): string {
  if (!isVersionedUuid(value)) throw new Error('充值标识无效');
  return value;
}

export interface RechargePack {
  id: string;
  name: string;
  priceMinor: number;
  diamondAmount: number;
  active: boolean;
  developmentDefault: false;
}

/** On which terms the member may name an amount; null where only packs are sold. */
export interface RechargeOptions {
  policyVersion: string;
  custom: {
    packId: string;
    minimumMinor: number;
    maximumMinor: number;
    /** Counted from the minimum. */
    incrementMinor: number;
    diamondsPerYuan: number;
  } | null;
}

export interface RechargeSelection {
  packId: string;
  priceMinor: number;
  diamondAmount: number;
  /** The price again, when the member named it. */
  amountMinor?: number;
}

const SELECTION_FIELDS = ['packId', 'priceMinor', 'diamondAmount', 'amountMinor'];

export function checkRechargeSelection(value: unknown): RechargeSelection {
  const selection = rechargeRecord(value);
  const { priceMinor, amountMinor = priceMinor } = selection;
  rechargeId(selection.packId);
  if (
    !Object.keys(selection).every((field) => SELECTION_FIELDS.includes(field)) ||
    !isRechargePrice(priceMinor) ||
    !isSafeInteger(selection.diamondAmount, 1) ||
    amountMinor !== priceMinor
  ) {
    throw new Error('充值金额选择无效');
  }
  return value as RechargeSelection;
}

export function readRechargePack(reply: unknown): RechargePack {
  const { id, name, priceMinor, diamondAmount, active, developmentDefault } = rechargeRecord(reply);
  const packId = rechargeId(id);
  if (
    typeof name !== 'string' ||
    !isRechargePrice(priceMinor) ||
    !isSafeInteger(diamondAmount, 1) ||
    typeof active !== 'boolean' ||
    developmentDefault !== false
  ) {
    throw new Error('充值套餐未通过校验');
  }
  return { id: packId, name, priceMinor, diamondAmount, active, developmentDefault };
}

export function readRechargeOptions(reply: unknown): RechargeOptions {
  const { policyVersion, custom } = rechargeRecord(reply);
  if (typeof policyVersion !== 'string' || !policyVersion) throw new Error('充值规则版本缺失');
  if (custom === null) return { policyVersion, custom };

  const { packId, minimumMinor, maximumMinor, incrementMinor, diamondsPerYuan } = rechargeRecord(custom);
  const id = rechargeId(packId);
  if (
    !isRechargePrice(minimumMinor) ||
    !isRechargePrice(maximumMinor) ||
    maximumMinor < minimumMinor ||
    !isSafeInteger(incrementMinor, 1) ||
    incrementMinor % 100 !== 0 ||
    !isSafeInteger(diamondsPerYuan, 1)
  ) {
    throw new Error('自定义充值规则无效');
  }
  return {
    policyVersion,
    custom: { packId: id, minimumMinor, maximumMinor, incrementMinor, diamondsPerYuan },
  };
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
