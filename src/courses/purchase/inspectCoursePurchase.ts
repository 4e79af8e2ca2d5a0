import { type CourseBuyer, coursePurchaseConfiguration } from './coursePurchaseConfiguration';
import {
  type CoursePurchaseInspection,
  createCoursePurchaseCoordinator,
  indeterminate,
} from './createCoursePurchaseCoordinator';

/** What this phone holds of earlier purchases of a course. Never fails. */
export async function inspectCoursePurchase(buyer: CourseBuyer): Promise<CoursePurchaseInspection> {
  try {
    const configuration = { ...coursePurchaseConfiguration(buyer), canDebit: () => false };
    return await createCoursePurchaseCoordinator(configuration).inspect();
  } catch {
    return indeterminate();
  }
}
