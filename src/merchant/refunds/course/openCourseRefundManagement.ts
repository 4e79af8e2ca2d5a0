import { API_URL, apiRequest } from '../../../core/api';
import { uuid } from '../../../core/ids';
import { securePaymentStorage } from '../../../core/session/sessionStorage';
import type { CourseRefundManagementInputs } from './courseReviewScope';
import { createCourseRefundManagement } from './createCourseRefundManagement';

type Operator = Omit<CourseRefundManagementInputs, 'api' | 'key' | 'storage' | 'request'> & {
  token: string;
  onPost?: () => void;
};

/** The client on this phone. An expired session is left to the panel, which offers the way to sign in. */
export const openCourseRefundManagement = ({ token, onPost, ...operator }: Operator) =>
  createCourseRefundManagement({
    ...operator,
    api: API_URL,
    key: () => `android-course-refund-${uuid()}`,
    storage: {
      getItem: (key) => securePaymentStorage.read(key),
      setItem: (key, text) => securePaymentStorage.write(key, text),
    },
    request(path, options) {
      if (options?.method === 'POST') onPost?.();
      return apiRequest(path, { ...options, suppressSessionExpiry: true }, token);
    },
  });
