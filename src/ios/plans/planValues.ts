import { isUuidText } from '../../core/ids';
import { is } from '../../core/shape';

/** As much of a community's plans as the panels show. */
export interface CommunityPlanWorkspace {
  currentPlan: { id: string; rank: number };
  plans: readonly {
    id: string;
    name: string;
    rank: number;
    priceMinor: number;
    active: boolean;
    current: boolean;
  }[];
}

export const higherPlans = ({ plans, currentPlan }: CommunityPlanWorkspace) =>
  plans.filter((plan) => plan.active && !plan.current && plan.rank > currentPlan.rank && plan.priceMinor > 0);

/** The server may spell an id in either case. */
export const same = (value: unknown, id: string): boolean =>
  typeof value === 'string' && value.toLowerCase() === id.toLowerCase();

export const sameId = (id: string) => is.either(isUuidText).where((value) => same(value, id));

/** NaN for what is no time, so that every comparison with it fails. */
export const instantOf = (value: unknown): number => (typeof value === 'string' ? Date.parse(value) : NaN);
