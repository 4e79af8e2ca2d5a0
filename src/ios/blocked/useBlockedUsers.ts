import { useState } from 'react';

import { useOperation } from '../../core/currentness/useOperation';
import { isConfirmed } from '../../core/isConfirmed';
import { withPageParams } from '../../core/paging/pages';
import { usePagedList } from '../../core/paging/usePagedList';
import { useIOSRouteFocus } from '../../ui/ios/routeContext';
import { openScreenRequest } from '../openScreenRequest';
import { type BlockedUser, readBlockedPage, unblock } from './blockedUsers';

const interruption = { message: '解除结果尚未确认，请刷新名单后查看，不要重复操作。', failed: true };

export function useBlockedUsers(token: string) {
  const { focused } = useIOSRouteFocus();
  const operation = useOperation([token], {
    active: focused,
    sentenceFor: () => '解除屏蔽未确认成功，请刷新名单后重试。',
    onLeave: ({ message }) => message,
  });
  const { active, generation, isCurrent } = operation;
  const occupied = operation.busy || operation.asking;
  const [reloads, setReloads] = useState(0);
  const [chosenId, setChosenId] = useState('');
  const [wasCutOff, setCutOff] = useState(false);
  const send = openScreenRequest({ token, isCurrent });
  const list = usePagedList<BlockedUser>({
    scopeKey: JSON.stringify([generation, reloads]),
    identify: ({ userId }) => userId,
    paused: !active,
    loadPage: async (page, pageSize, signal) =>
      readBlockedPage(await send(withPageParams('/me/blocked-users/page', page, pageSize), { signal })),
  });
  const reload = () => setReloads((count) => count + 1);

  function askToUnblock({ userId, nickname }: BlockedUser): void {
    if (list.loading || list.loadingMore) return;
    void operation.askAndRun(
      () => {
        setChosenId(userId);
        setCutOff(false);
        operation.say('');
        return isConfirmed('解除屏蔽？', `解除后可再次看到 ${nickname} 的内容。`, { text: '解除屏蔽' });
      },
      async ({ signal }) => {
        signal.addEventListener('abort', () => setCutOff(true));
        await unblock(send, userId, signal);
        reload();
        return '已解除屏蔽，回到内容列表后下拉刷新。';
      },
    );
  }

  const { message, failed } = wasCutOff ? interruption : operation;
  return { list, reload, askToUnblock, message, failed, occupied, unblockingId: occupied ? chosenId : '' };
}
