import { uuid } from '../../../core/ids';
import { phoneCommercePorts } from '../../../wallet/nativeCommerce/openNativeCommerceClient';
import { coursePurchaseConfiguration } from '../coursePurchaseConfiguration';
import { createCoursePurchaseCoordinator } from '../createCoursePurchaseCoordinator';
import {
  type CourseCashOptions,
  type CourseCashPurchase,
  createCourseCashPurchase,
} from './createCourseCashPurchase';

type CashBuyer = Omit<CourseCashOptions, keyof ReturnType<typeof phoneCommercePorts> | 'coordinator'>;

/** The cash purchase of this phone, behind a coordinator of its own. */
export function openCourseCashPurchase(buyer: CashBuyer): CourseCashPurchase {
  const coordinator = createCoursePurchaseCoordinator({
    ...coursePurchaseConfiguration(buyer),
    newKey: uuid,
  });
  return createCourseCashPurchase({ ...phoneCommercePorts(), ...buyer, coordinator });
}
