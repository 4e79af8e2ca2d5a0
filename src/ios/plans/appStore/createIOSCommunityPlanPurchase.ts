import { API_URL } from '../../../core/api';
import { isUuidText } from '../../../core/ids';
import { exclusive } from '../../../core/journal/exclusive';
import { isProductionApi } from '../../../core/release/runtimeConfig';
import { isUsableScope } from '../planConnection';
import { demand, refusal } from './CommunityPlanPurchaseError';
import { continuePayment, readContinuable, startPayment } from './payForPlan';
import { planJournal } from './planJournal';
import { type PlanPurchaseOptions, type PlanSteps, planSteps } from './planSteps';
import { recoverPlanPurchase } from './recoverPlanPurchase';

/** Buys a community a year of a plan in the App Store. It never makes a second order, nor opens a second payment. */
export function createIOSCommunityPlanPurchase(options: PlanPurchaseOptions) {
  const { scope } = options;
  demand(isProductionApi(API_URL), 'unavailable');
  demand(isUsableScope(scope) && isUuidText(scope.planId), 'owner');
  const { lock, readLocal } = planJournal(scope);
  const alone = <T>(signal: AbortSignal, operation: (steps: PlanSteps) => Promise<T>) =>
    exclusive(lock, refusal('existing'), () => operation(planSteps(options, signal)));

  return {
    readLocal,
    inspect: (signal: AbortSignal) => planSteps(options, signal).inspect(),
    readContinuable: (signal: AbortSignal) => readContinuable(planSteps(options, signal)),
    purchase: (signal: AbortSignal) => alone(signal, startPayment),
    continuePurchase: (signal: AbortSignal) => alone(signal, continuePayment),
    recover: (signal: AbortSignal, withStore = false) =>
      alone(signal, (steps) => recoverPlanPurchase(steps, withStore)),
  };
}
