/*
 * Runs one pre-check from start to finish and gives either a plan or a sentence for the user. The
 * journey is read both before and after the drafts, and each reading is compared with the one on
 * the screen, so a plan is made only if the platform's state held throughout. Access is verified
 * at both ends.
 */
import { checkedAfter } from '../../../../core/currentness/checkedAfter';
import type { RunningOperation } from '../../../../core/currentness/createOperations';
import { ensure } from '../../../../core/ensure';
import { type MerchantContext, verifyMerchantAccess } from '../../onboarding/merchantAccess';
import type { MerchantBaseFields } from '../../onboarding/merchantForm';
import { type MerchantJourney, readMerchantJourney } from '../../onboarding/merchantJourney';
import { type MerchantDraftContextV1, readMerchantDraftContextV1 } from '../save/draftContext';
import { buildMerchantSecureSavePlan, type MerchantSecureSavePlan } from './buildMerchantSecureSavePlan';
import { merchantPreparationSource, readMerchantPreparationDrafts } from './preparationDrafts';

export interface PreCheck extends MerchantSecureSavePlan {
  draftContext: MerchantDraftContextV1;
}

/** Checks the records on the phone against the journey that is shown. A sentence says that this has changed. */
export async function runPreCheck(
  context: MerchantContext,
  shown: MerchantJourney,
  fields: MerchantBaseFields,
  { signal, isCurrent }: RunningOperation,
): Promise<PreCheck | string> {
  const isAsShown = (journey: MerchantJourney) =>
    merchantPreparationSource(journey) === merchantPreparationSource(shown);
  // Every await below goes through `step`, which carries the test for a cancelled or replaced
  // operation. A new await needs it as well.
  const step = checkedAfter(() => ensure(isCurrent(), 'The check is no longer wanted.'));

  await step(verifyMerchantAccess(context, signal, true));
  const before = await step(readMerchantJourney(context, signal));
  if (!before.merchantProfile || !isAsShown(before)) {
    return '原主体或办理状态已变化，请先刷新商家办理状态，再检查本机资料。';
  }
  const drafts = await step(readMerchantPreparationDrafts(context, before));
  const after = await step(readMerchantJourney(context, signal));
  // The context is read for the later journey, the same one that the plan is built from.
  const draftContext = await step(readMerchantDraftContextV1(context, after, signal));
  await step(verifyMerchantAccess(context, signal, true));
  if (!isAsShown(after)) return '预检查期间原主体或申请已变化，旧结果已丢弃，请刷新原状态。';
  // Passing undefined for `today` makes the builder use its default, the current day in UTC.
  return {
    ...buildMerchantSecureSavePlan(context, after, fields, drafts, undefined, draftContext),
    draftContext,
  };
}
