import { API_URL, apiRequest } from '../../core/api';
import { runtimeConfig } from '../../core/release/runtimeConfig';
import { createAndroidSecureUuid } from '../../core/secureIds';
import { serverNow } from '../../core/serverClock';
import { securePaymentStorage } from '../../core/session/sessionStorage';
import { androidCourseDiamondContractEnabled, androidCourseDiamondDebitEnabled } from './courseDiamondFlags';
import type { CourseDiamondConfiguration } from './diamond/createCourseDiamondPurchase';

/** One learner on the page of one course. */
export interface CourseBuyer {
  accountId: string;
  token: string;
  course: { id: string; communityId: string };
  isCurrent: () => boolean;
}

/** What the coordinator and both clients are made with on this phone. */
export function coursePurchaseConfiguration(buyer: CourseBuyer): CourseDiamondConfiguration {
  const { accountId, token, course, isCurrent } = buyer;
  return {
    apiUrl: API_URL,
    accountId,
    token,
    courseId: course.id,
    communityId: course.communityId,
    distribution: runtimeConfig.androidDistribution,
    contractEnabled: androidCourseDiamondContractEnabled,
    canDebit: () => androidCourseDiamondDebitEnabled,
    storage: securePaymentStorage,
    request: apiRequest,
    newKey: createAndroidSecureUuid,
    isCurrent,
    now: serverNow,
  };
}
