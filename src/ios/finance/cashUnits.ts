import { amountValue, moneyValue } from '../../core/finance/financialValues';
import { recordOf } from '../../core/json';
import { typedYuan } from '../../core/money';

// An amount is only shown or edited when its record declares yuan, counted in fen.

export interface CashUnits {
  currency: string | null;
  minorUnitScale: number | null;
}

export function cashUnitSnapshot(units: unknown): CashUnits {
  const { currency, minorUnitScale: scale } = recordOf(units);
  return {
    currency: typeof currency === 'string' ? currency : null,
    minorUnitScale: typeof scale === 'number' && Number.isFinite(scale) ? scale : null,
  };
}

export function hasCashUnits(units: unknown): boolean {
  const { currency, minorUnitScale } = recordOf(units);
  return currency === 'CNY' && minorUnitScale === 100;
}

export function requireCashUnits(units: unknown): void {
  if (!hasCashUnits(units)) throw new Error('金额单位待确认，请查询原申请，暂不能提交审核');
}

export function cashMoneyValue(minor: unknown, units: unknown): string {
  return hasCashUnits(units) ? moneyValue(minor) : '金额单位待确认';
}

/** What a field for yuan holds at first. */
export function cashAmountInput(minor: unknown, units: unknown): string {
  if (!hasCashUnits(units)) return '';
  const amount = amountValue(minor);
  if (amount <= 0) throw new Error('申请金额尚未确认，请查询原申请');
  return typedYuan(amount);
}
