import { isOneOf } from '../../../core/json';
import { androidProductionBusinessEnabled } from '../../../core/release/flags';
import { OWNER_REFUND_SETTINGS } from '../../../core/settings';

interface OwnerRefundReleaseInput {
  productionAllowed: boolean;
  recovery?: string;
  decisions?: string;
}

/** A misspelt setting, or decisions that could never be looked up, switch everything off. */
export function resolveOwnerRefundReleaseConfig(input: OwnerRefundReleaseInput) {
  const { productionAllowed, recovery, decisions = 'false' } = input;
  const recoveryEnabled = productionAllowed && recovery === 'true' && isOneOf(['true', 'false'], decisions);
  return { recoveryEnabled, writesEnabled: recoveryEnabled && decisions === 'true' };
}

export const androidOwnerRefundReleaseConfig = resolveOwnerRefundReleaseConfig({
  productionAllowed: androidProductionBusinessEnabled,
  ...OWNER_REFUND_SETTINGS,
});

export const androidOwnerRefundRecoveryEnabled = androidOwnerRefundReleaseConfig.recoveryEnabled;
export const androidOwnerRefundWritesEnabled = androidOwnerRefundReleaseConfig.writesEnabled;

/** The switches of a client: its own, or else those of the build. */
export function ownerRefundSwitches(own: { enabled?: boolean; writesEnabled?: boolean } = {}) {
  const { enabled = androidOwnerRefundRecoveryEnabled, writesEnabled = androidOwnerRefundWritesEnabled } =
    own;
  return { enabled, writesEnabled: enabled && writesEnabled };
}

export function ownerRefundAvailabilityMessage(recoveryEnabled: boolean, writesEnabled: boolean): string {
  if (!recoveryEnabled) return '本版本暂未开放原退款审核，待审列表仍可查看。';
  return writesEnabled
    ? '可核对原退款并手动提交审核决定；审核通过不代表退款已到账。'
    : '本版本可核对原退款、查询未确认结果，暂不提交审核决定。';
}
