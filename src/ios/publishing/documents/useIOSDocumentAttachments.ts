/*
 * Binds a document list to a screen: it supplies the list with current options, interrupts it when
 * the lease or token changes, and exposes its state and actions. The list belongs to the scope
 * key, while a new token keeps it and only interrupts its work.
 */
import { useLayoutEffect, useRef } from 'react';

import { useLease } from '../../../core/currentness/useLease';
import { useScoped } from '../../../core/currentness/useScoped';
import { useViewState } from '../../../core/useController';
import { useLatest } from '../../../navigation/useLatest';
import { useIOSRouteFocus } from '../../../ui/ios/routeContext';
import { createDocumentList } from './createDocumentList';
import { MAX_POST_ATTACHMENTS } from './inspectDocument';

interface Options {
  enabled: boolean;
  /** With another one the list begins empty. */
  scopeKey: string;
  communityId: string;
  token: string;
  existingCount?: number;
  disabled?: boolean;
  paidEnabled?: boolean;
}

export function useIOSDocumentAttachments(options: Options) {
  const {
    enabled,
    scopeKey,
    communityId,
    token,
    existingCount = 0,
    disabled = false,
    paidEnabled = false,
  } = options;
  const { focused } = useIOSRouteFocus();
  const { isCurrent } = useLease([scopeKey, token], { active: enabled && focused });
  const latest = useLatest({ communityId, token, existingCount, disabled, paidEnabled, isCurrent });
  // The list reads its options through this function each time, so it sees the latest render
  // without being rebuilt. A list from an earlier scope gets an `isCurrent` that answers false,
  // which stops it from acting on the new scope's options.
  const list = useScoped([scopeKey], (isLatest) =>
    createDocumentList(() => (isLatest() ? latest.current : { ...latest.current, isCurrent: () => false })),
  );

  const lastToken = useRef(token);
  // The ref is compared before it is updated; the other way round, a changed token would look
  // unchanged and give the pause sentence.
  useLayoutEffect(() => {
    list.interrupt(lastToken.current === token ? '已暂停，请返回后重试' : '登录状态已更新，请重新校验附件');
    lastToken.current = token;
  }, [list, isCurrent, token]);
  // `clear` is returned as the cleanup, so it runs when the list is replaced or the screen
  // unmounts.
  useLayoutEffect(() => list.clear, [list]);

  const state = useViewState(list);
  const { pick, upload, cancel, remove, clear, restore, readyIds } = list;
  const actions = { pick, upload, cancel, remove, clear, restore, readyIds };
  return {
    ...state,
    ...actions,
    blocked: state.picking || state.items.some(({ stage }) => stage !== 'ready'),
    full: state.items.length + existingCount >= MAX_POST_ATTACHMENTS,
  };
}
export type DocumentAttachments = ReturnType<typeof useIOSDocumentAttachments>;
