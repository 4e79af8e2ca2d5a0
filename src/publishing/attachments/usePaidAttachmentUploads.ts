import { useMemo } from 'react';

import { useLease } from '../../core/currentness/useLease';
import { isUuidText } from '../../core/ids';
import { useController } from '../../core/useController';
import { useLookAgain } from '../../navigation/useLookAgain';
import { createPaidAttachmentPanel } from './createPaidAttachmentPanel';
import { openPaidAttachmentUploads } from './openPaidAttachmentUploads';
import { isUploaded } from './paidAttachmentJournal';

export interface PaidAttachmentScope {
  active: boolean;
  accountId: string;
  communityId: string;
  token: string;
}

export type PaidAttachmentBinding = ReturnType<typeof usePaidAttachmentUploads>;

/** The private files of a form. Its functions stay the same for as long as the scope does. */
export function usePaidAttachmentUploads({ active, accountId, communityId, token }: PaidAttachmentScope) {
  const { isCurrent } = useLease([active, accountId, communityId, token], { followsForeground: false });
  const [state, { actions }] = useController(() => {
    const isComplete = active && token !== '' && isUuidText(accountId) && isUuidText(communityId);
    const client = isComplete
      ? openPaidAttachmentUploads({ accountId, communityId, token, isCurrent })
      : null;
    return createPaidAttachmentPanel(client, isCurrent);
  }, [isCurrent]);
  useLookAgain(actions.lookAgain);
  return useMemo(() => {
    const { loaded, busy, error, entries, progress } = state;
    return {
      loaded,
      busy,
      error,
      entries,
      progress,
      ...actions,
      /** The files aren't ready to go out with a post. */
      blocked: !loaded || busy || error !== '' || !entries.every(isUploaded),
    };
  }, [state, actions]);
}
