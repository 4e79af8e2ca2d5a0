import { useRef, useState } from 'react';

import { apiRequest } from '../../core/api';
import { useLease } from '../../core/currentness/useLease';
import { isConfirmed } from '../../core/isConfirmed';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { readEntries } from '../../core/paging/listReply';
import { withPageParams } from '../../core/paging/pages';
import { usePagedList } from '../../core/paging/usePagedList';
import { serverNow } from '../../core/serverClock';
import type { Navigate } from '../../navigation/routes';
import { useFreshList } from '../../navigation/useFreshList';
import { type MemberNotification, readNotification } from './notification';

/** The row is gone, and the member stays there. */
export const REMOVED = '动态已从你的列表中删除。';

/**
 * The member's notifications and what can be done with them. The list changes only after the server has agreed.
 * While it's narrowed to a category, whose rows may all stand on later pages, a return to the tab keeps those.
 */
export function useNotifications(token: string, navigate: Navigate, isNarrowed = false) {
  const { isCurrent } = useLease([token], { followsForeground: false });
  const [busyId, setBusyId] = useState('');
  const [message, setMessage] = useState('');
  const list = usePagedList<MemberNotification>({
    scopeKey: `account:${token}:notifications`,
    identify: ({ id }) => id,
    // A merge would put what has just arrived at the end, out of sight.
    replaceOnRefresh: 'atReply',
    async loadPage(page, pageSize, signal) {
      const path = withPageParams('/me/notifications/page', page, pageSize);
      return readEntries(await apiRequest(path, { signal }, token), readNotification);
    },
  });
  const offset = useRef((): number => 0);
  useFreshList(list, () => (isNarrowed ? Infinity : offset.current()));

  const send = (method: 'POST' | 'DELETE', path: string) =>
    apiRequest(`/me/notifications/${path}`, { method }, token);

  function markRead(isMeant: (item: MemberNotification) => boolean): void {
    const readAt = new Date(serverNow()).toISOString();
    list.updateItems((items) => items.map((item) => (isMeant(item) ? { ...item, readAt } : item)));
  }

  /** Runs `then` once the write has gone through, unless the screen or the session is gone by then. */
  async function after(write: Promise<unknown> | null, failure: string, then: () => void): Promise<void> {
    try {
      await write;
      if (isCurrent()) then();
    } catch (error) {
      if (isCurrent()) setMessage(mobileErrorMessage(error, failure));
    }
  }

  async function open({ id, readAt, action }: MemberNotification): Promise<void> {
    setBusyId(id);
    setMessage('');
    await after(readAt ? null : send('POST', `${encodeURIComponent(id)}/read`), '动态打开失败', () => {
      if (!readAt) markRead((item) => item.id === id);
      if (action?.route) navigate(action.route.screen, action.route.entityId);
      else if (action) setMessage('该动态对应的功能将在后续版本开放，消息已保留为已读。');
    });
    setBusyId('');
  }

  const readAll = () =>
    after(send('POST', 'read-all'), '全部已读失败', () => {
      markRead(() => true);
      // The server has also marked what has arrived since, and the member hasn't seen.
      list.refresh();
    });

  async function remove({ id }: MemberNotification): Promise<void> {
    const yes = { text: '删除', style: 'destructive' } as const;
    if (!(await isConfirmed('删除这条动态？', '删除后不再出现在你的消息列表中。', yes)) || !isCurrent())
      return;
    setBusyId(id);
    await after(send('DELETE', encodeURIComponent(id)), '动态删除失败', () => {
      list.updateItems((items) => items.filter((item) => item.id !== id));
      setMessage(REMOVED);
      list.loadMore();
    });
    setBusyId('');
  }

  return { list, offset, busyId, message, open, readAll, remove };
}
