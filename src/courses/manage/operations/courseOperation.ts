import { nativeEntityId } from '../../../core/ids';
import { isOneOf } from '../../../core/json';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import type { CourseOperationsRecord } from './courseOperationsRecord';

export type CourseOperation =
  | { kind: 'sale'; from: string; to: 'on_sale' | 'off_sale' }
  | { kind: 'delivery' }
  | { kind: 'block'; learnerId: string; reason: string }
  | { kind: 'unblock'; learnerId: string };

/** One operation as a request, with the states before and after it. */
export interface OperationPlan {
  /** Below the course's own path. */
  path: string;
  method: 'PATCH' | 'POST';
  body?: object;
  isPossible: (record: CourseOperationsRecord) => boolean;
  /** The sentence for a course on which it isn't possible. */
  refusal: string;
  isDone: (record: CourseOperationsRecord) => boolean;
}

export const canChangeSale = (status: string): boolean =>
  isOneOf(['published', 'delivery_submitted', 'delivered'], status);

/** Refuses what is wrong with the operation itself, before anything is asked of the server. */
export function planOperation(operation: CourseOperation, allowDeliverySubmission: boolean): OperationPlan {
  switch (operation.kind) {
    case 'sale': {
      const { from, to } = operation;
      return {
        path: '/sale-status',
        method: 'PATCH',
        body: { saleStatus: to },
        isPossible: ({ course }) => from !== to && course.saleStatus === from && canChangeSale(course.status),
        refusal: '课程状态已变化，请刷新后重新确认上下架',
        isDone: ({ course }) => course.saleStatus === to,
      };
    }
    case 'delivery':
      if (!allowDeliverySubmission) throw new NonpaymentInputError('当前构建未获准提交交付结算');
      return {
        path: '/delivery/submit',
        method: 'POST',
        isPossible: ({ course }) => course.status === 'published',
        refusal: '当前课程不处于可提交交付状态',
        isDone: ({ course }) => isOneOf(['delivery_submitted', 'delivered'], course.status),
      };
    case 'block': {
      const reason = operation.reason.trim();
      if (reason.length < 2 || reason.length > 500) {
        throw new NonpaymentInputError('限制学员须填写2至500字的原因');
      }
      return planAccess(operation.learnerId, reason);
    }
    case 'unblock':
      return planAccess(operation.learnerId, null);
  }
}

/** Blocks a learner for a reason, or lifts the block when there is none. */
function planAccess(learnerId: string, reason: string | null): OperationPlan {
  const blocks = reason !== null;
  const learnerIn = ({ learners }: CourseOperationsRecord) =>
    learners.find(({ userId }) => userId === learnerId);
  return {
    path: `/learners/${nativeEntityId(learnerId)}/${blocks ? 'block' : 'unblock'}`,
    method: 'POST',
    body: blocks ? { reason } : undefined,
    isPossible: (record) => learnerIn(record)?.blocked === !blocks,
    refusal: '学员状态已变化，请刷新后重新确认',
    isDone(record) {
      const learner = learnerIn(record);
      return learner?.blocked === blocks && (!blocks || learner.blockReason === reason);
    },
  };
}
