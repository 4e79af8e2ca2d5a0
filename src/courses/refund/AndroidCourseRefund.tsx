import { apiRequest } from '../../core/api';
import { useLease } from '../../core/currentness/useLease';
import { ensure } from '../../core/ensure';
import { scopedRequest } from '../../core/request/scopedRequest';
import { untilRestart } from '../../platform/untilRestart';
import { androidRefundAdapter } from './androidRefundAdapter';
import { CourseDiamondRefundPanel } from './panel/CourseDiamondRefundPanel';

export interface AndroidCourseRefundProps {
  accountId: string;
  token: string;
  courseId: string;
  /** Reads the course page again, which takes this panel away and brings a new one. */
  onGranted: () => Promise<void>;
}

/** The new panel finds the same refund again. Without this memory the page would reload without end. */
const servedRefunds = untilRestart(new Set<string>());

/** The refund panel as the course page has it. */
export function AndroidCourseRefund({ accountId, token, courseId, onGranted }: AndroidCourseRefundProps) {
  const { isCurrent } = useLease([accountId, token, courseId], { followsForeground: false });

  async function onExecuted(refundId: string): Promise<void> {
    const check = () => {
      ensure(isCurrent(), '当前账号或课程已变化');
    };
    await scopedRequest({ request: apiRequest, token, check })('/me/diamonds', {
      retryCount: 0,
      cache: 'no-store',
    });
    if (servedRefunds.has(refundId)) return;
    servedRefunds.add(refundId);
    await onGranted();
  }

  return (
    <CourseDiamondRefundPanel
      accountId={accountId}
      token={token}
      courseId={courseId}
      onExecuted={onExecuted}
      nativeAdapter={androidRefundAdapter(token)}
    />
  );
}
