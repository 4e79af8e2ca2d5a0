import { useLease } from '../../core/currentness/useLease';
import { useScoped } from '../../core/currentness/useScoped';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { useReading } from '../../core/useReading';
import { openOnPhone } from '../openOnPhone';
import { createPublishAttempt } from './createPublishAttempt';
import type { LocalPublishDraft } from './localPublishDraft';
import type { DraftOwner } from './useAndroidLocalPublishDraft';

const PENDING = '上次发布结果尚未确认，本机记录已保留。请在管理列表核对原记录，不要重复提交。';

/** Drives the earlier journal of activities and courses. No screen of this build holds it. */
export function useAndroidPublishAttempt({ enabled, accountId, communityId, kind, sessionKey }: DraftOwner) {
  const lease = useLease([enabled, accountId, communityId, kind, sessionKey], { followsForeground: false });
  const { opened: attempts, originFault } = useScoped([lease], () =>
    openOnPhone(enabled, (phone) =>
      createPublishAttempt({ ...phone, accountId, communityId, kind, isCurrent: lease.isCurrent }),
    ),
  );
  function journal() {
    if (!attempts) throw new NonpaymentInputError('发布记录不可用');
    return attempts;
  }
  const { value, error, refresh } = useReading([lease], {
    read: async () => ({ attempt: await journal().read() }),
    failure: '发布记录暂时无法读取',
    paused: !attempts,
  });

  return {
    blocked: enabled && (!value || value.attempt !== null),
    message: originFault || error || (value?.attempt ? PENDING : ''),
    start: async (draft: LocalPublishDraft) => journal().start(draft).finally(refresh),
    remember: async (subjectId: string) => journal().remember(subjectId).then(refresh),
    finish: async () => journal().finish().then(refresh),
  };
}
