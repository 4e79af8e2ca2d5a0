import { apiRequest } from '../../core/api';
import { ensure } from '../../core/ensure';
import { ONCE_AND_FRESH, scopedRequest } from '../../core/request/scopedRequest';
import {
  androidCourseDiamondContractEnabled,
  androidCourseDiamondDebitEnabled,
} from '../purchase/courseDiamondFlags';
import type { CourseRefundAdapter } from './refundAdapter';

/** On Android, purchases come from the server's history alone. */
export const androidRefundAdapter = (token: string): CourseRefundAdapter => ({
  focused: true,
  flags: () => ({ recovery: androidCourseDiamondContractEnabled, submit: androidCourseDiamondDebitEnabled }),
  readPurchase: async () => null,
  request(path, init, current) {
    const check = () => {
      ensure(current(), '当前课程页面已变化');
    };
    return scopedRequest({ request: apiRequest, token, check }, ONCE_AND_FRESH)(path, init);
  },
});
