import { isSafeInteger } from '../../core/json';
import { UserInputError } from '../../core/messages/inputErrors';
import { androidBusinessEntryReleaseConfig } from '../../core/release/flags';

export const androidAuthoringCreationRecoveryEnabled = androidBusinessEntryReleaseConfig.creation;

export const authoringCreationUnavailable =
  '暂不能提交新活动或课程。请先保存本机草稿，也可以预览；提交开放后再继续。';

/** Refuses a price that is no amount, and any price at all where nothing may be sold. */
export function assertCandidatePrice(priceMinor: number, commerceEnabled = false, acceptanceSandbox = false) {
  if (!isSafeInteger(priceMinor, 0)) throw new UserInputError('价格必须为有效的非负金额');
  if (priceMinor > 0 && !commerceEnabled && !acceptanceSandbox) {
    throw new UserInputError('当前候选仅支持免费内容，收费功能尚未开放');
  }
}

export function assertCandidateFulfillment(commerceEnabled = false, acceptanceSandbox = false) {
  if (!commerceEnabled && !acceptanceSandbox)
    throw new UserInputError('当前候选尚未开放交付、履约与结算操作');
}
