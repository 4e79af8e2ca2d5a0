/*
 * Translates routes chosen in Android's account hub into those of the iOS screens. A route with no
 * translation, or whose translation has no iOS screen, is passed on as it came.
 */
import { parseAndroidAfterSalesTarget } from '../../../navigation/afterSalesTarget';
import {
  androidPersonalContributionTarget,
  androidPersonalPromotionTarget,
} from '../../../navigation/personalGrowthTargets';
import type { Route } from '../../../navigation/routes';
import { iosScreenOf } from '../iosScreenTable';

/**
 * The order matters: after-sales targets are looked for under orders alone, the personal ones by
 * id on any screen. With the community "c1", a contribution target keeps its screen and gets the
 * id "mine:c1". Null means that nothing needs translating.
 */
function iosForm({ screen, entityId }: Route, communityId: string): Route | null {
  const afterSales = screen === 'orders' && parseAndroidAfterSalesTarget(entityId);
  if (afterSales === 'invoices') return { screen, entityId: 'invoices' };
  if (afterSales === 'refunds') return { screen: 'refunds' };
  if (entityId === androidPersonalPromotionTarget) return { screen: 'myPromotion' };
  return entityId === androidPersonalContributionTarget ? { screen, entityId: `mine:${communityId}` } : null;
}

/** The account's hub is Android's, and names some places by ids that their iOS screens don't know. */
export function fromAndroidHub(route: Route, communityId: string): Route {
  const other = iosForm(route, communityId);
  return other && iosScreenOf(other) ? other : route;
}
