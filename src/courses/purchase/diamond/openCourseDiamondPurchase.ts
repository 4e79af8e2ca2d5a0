import { type CourseBuyer, coursePurchaseConfiguration } from '../coursePurchaseConfiguration';
import { createCoursePurchaseCoordinator } from '../createCoursePurchaseCoordinator';
import { validateCourseDiamondResolution } from './courseDiamondValidators';
import {
  type CourseDiamondClient,
  type CourseDiamondConfiguration,
  createCourseDiamondPurchase,
} from './createCourseDiamondPurchase';

/** The diamond client of this phone, behind a coordinator of its own. */
export function openCourseDiamondPurchase(
  buyer: CourseBuyer,
  settings: Partial<CourseDiamondConfiguration>,
): CourseDiamondClient {
  const configuration = {
    ...coursePurchaseConfiguration(buyer),
    validateResolution: validateCourseDiamondResolution,
    ...settings,
  };
  return createCoursePurchaseCoordinator(configuration).diamond(createCourseDiamondPurchase(configuration));
}
