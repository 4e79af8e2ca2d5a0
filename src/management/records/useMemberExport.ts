/*
 * Lets a React screen start a member export and holds it back until leftover files are cleaned up.
 * The lease ties both jobs to the token, account, community and route focus; when it changes, a
 * running export is aborted and a clean-up under way no longer reports. `exportMembers` sends its
 * messages and sharing state back through callbacks.
 */
import { useEffect, useRef, useState } from 'react';

import { createLatestRequest } from '../../core/currentness/createLatestRequest';
import { useLease } from '../../core/currentness/useLease';
import { useLatest } from '../../navigation/useLatest';
import { useIOSRouteFocus } from '../../ui/ios/routeContext';
import type { ReviewerProps } from '../reviewerProps';
import { exportMembers } from './exportMembers';
import { cleanupMemberExportFiles } from './memberExportFile';
import { mayReadRecords } from './recordRights';

/** No export starts before the files of earlier ones are gone. */
export function useMemberExport(props: ReviewerProps) {
  const { token, accountId, communityId, access } = props;
  const allowed = mayReadRecords(access, props, 'export');
  // A running export must see the present right, not the one captured when it started.
  const isAllowed = useLatest(allowed);
  const lease = useLease([token, accountId, communityId], { active: useIOSRouteFocus().focused });
  const [exports] = useState(createLatestRequest);
  const isSharing = useRef(false);
  const [isClean, setClean] = useState(false);
  const [attempt, setAttempt] = useState(0);
  const [message, say] = useState('');

  useEffect(() => exports.abort, [exports, lease]);

  useEffect(() => {
    // An open share sheet still needs its file, and the clean-up would refuse to run anyway.
    if (!lease.active || isSharing.current) return;
    let counts = true;
    setClean(false);
    cleanupMemberExportFiles().then(
      () => counts && setClean(true),
      () => counts && say('旧成员文件尚未清理，或原分享尚未结束，请稍后重试清理'),
    );
    return () => {
      counts = false;
    };
  }, [lease, attempt]);

  function start(): void {
    if (!isClean || !allowed || !lease.isCurrent()) return;
    const signal = exports.begin();
    void exportMembers({
      ...props,
      signal,
      say,
      isValid: () => !signal.aborted && lease.isCurrent() && isAllowed.current,
      onSheet: (isOpen) => (isSharing.current = isOpen),
      // Blocks further exports until a clean-up succeeds, for instance through `retryCleanup`.
      onLeftOver: () => setClean(false),
    });
  }

  const retryCleanup = () => setAttempt((before) => before + 1);
  return { allowed, isClean, canStart: isClean && lease.active, message, start, retryCleanup };
}
