import { API_URL, apiRequest, notifySessionExpiredFromExternal } from '../../../core/api';
import { securePaymentStorage } from '../../../core/session/sessionStorage';
import { createFreeCourseClaim, type FreeCourseClaimOptions } from './createFreeCourseClaim';

/** The claim of a signed-in learner, on this phone's storage and the platform's server. */
export const openFreeCourseClaim = (
  learner: Pick<FreeCourseClaimOptions, 'accountId' | 'token' | 'courseId' | 'isCurrent'>,
) =>
  createFreeCourseClaim({
    ...learner,
    apiUrl: API_URL,
    storage: securePaymentStorage,
    request: apiRequest,
    onSessionExpired: notifySessionExpiredFromExternal,
  });
