/*
 * Holds the state behind a course operations panel: the last record, the typed reason, and the
 * progress and message of the current operation. An operation passes through a confirmation
 * dialog, then the client, and its confirmed record replaces the shown one. Results are dropped if
 * the panel's identity is no longer current. The client lives in a ref, because its memory of an
 * unknown outcome must outlast a render.
 */
import { useCallback, useRef, useState } from 'react';

import { apiRequest } from '../../../core/api';
import { isConfirmed } from '../../../core/isConfirmed';
import { useNonpaymentOperation } from '../../../core/currentness/useNonpaymentOperation';
import type { AppScreen } from '../../../navigation/routes';
import { useAndroidPendingChanges } from '../../../navigation/useAndroidPendingChanges';
import { useLatest } from '../../../navigation/useLatest';
import type { CourseOperation } from './courseOperation';
import type { CourseOperationsRecord, OperatedLearner } from './courseOperationsRecord';
import { type CourseOperationsClient, createCourseOperationsClient } from './createCourseOperationsClient';

export interface CourseOperationsProps {
  accountId: string;
  token: string;
  communityId: string;
  courseId: string;
  allowDeliverySubmission?: boolean;
  disabled?: boolean;
  /** The route that it's shown on. */
  ownerScreen?: AppScreen;
}

function questionFor(operation: CourseOperation): [title: string, message: string] {
  if (operation.kind === 'sale') {
    const title = operation.to === 'on_sale' ? '上架课程' : '下架课程';
    return [title, '此操作改变购买入口，不删除已有学习权益。确认执行？'];
  }
  if (operation.kind === 'delivery') {
    return ['提交课程交付', '提交后将进入交付核验及观察期，不代表立即结算。确认执行？'];
  }
  const title = operation.kind === 'block' ? '限制学员学习' : '恢复学员学习';
  return [title, '此操作会改变该学员的学习权限，不删除订单和退款权利。确认执行？'];
}

/** The state of one panel. Another account, course or permission to deliver needs another panel. */
export function useOperationsPanel(props: CourseOperationsProps) {
  const { accountId, token, communityId, courseId, allowDeliverySubmission, disabled = false } = props;
  const { ownerScreen = 'courseManageDetail' } = props;
  const key = [accountId, token, communityId, courseId, 'operations'].join(':');
  const { isCurrent, run, busy, message } = useNonpaymentOperation(key);
  const [record, setRecord] = useState<CourseOperationsRecord | null>(null);
  const [reason, setReason] = useState('');
  const locked = disabled || busy;
  useAndroidPendingChanges(ownerScreen, reason !== '' || busy, () => setReason(''), busy);

  // The client is made by the first operation, so that an id which it refuses ends in a sentence.
  const client = useRef<CourseOperationsClient>(null);
  // Later calls reuse the same client. A new one would start with no doubt recorded and could let
  // a write follow one whose outcome is unknown.
  const openClient = () =>
    (client.current ??= createCourseOperationsClient(
      { accountId, token, request: apiRequest, isCurrent },
      communityId,
      courseId,
      allowDeliverySubmission,
    ));

  const load = () =>
    run(async () => {
      // The old record goes first, so a failed load leaves nothing on show that might be out of
      // date.
      setRecord(null);
      const read = await openClient().load();
      if (isCurrent()) setRecord(read);
    });

  async function ask(operation: CourseOperation): Promise<void> {
    // Read through the ref and not from the closure, which would keep the value of the render that
    // made this function.
    if (latest.current.locked) return;
    const isWanted = await isConfirmed(...questionFor(operation), { text: '确认' });
    // Checked again because the panel may have been disabled, or another operation begun, while
    // the dialog was open.
    if (!isWanted || latest.current.locked) return;
    await run(async () => {
      const changed = await openClient().change(operation);
      if (!isCurrent()) return;
      setRecord(changed);
      // Reached after a confirmed change; when the change throws, the typed reason stays for
      // another try.
      setReason('');
      return '操作结果已确认';
    });
  }

  // Declared after ask, which uses it, but ask reads it when called, and by then it is set.
  const latest = useLatest({ locked, reason, ask });
  // It never changes, so that typing a reason draws no learner again.
  const toggleAccess = useCallback(
    ({ userId: learnerId, blocked }: OperatedLearner) => {
      const now = latest.current;
      // The reason is fixed at the moment of the press, so edits made while the dialog is open
      // don't alter what is sent.
      void now.ask(
        blocked ? { kind: 'unblock', learnerId } : { kind: 'block', learnerId, reason: now.reason },
      );
    },
    [latest],
  );

  // Before the first operation there is no client, and so no doubt.
  const isUncertain = client.current?.isUncertain() ?? false;
  return { record, reason, message, locked, isUncertain, setReason, load, ask, toggleAccess };
}
