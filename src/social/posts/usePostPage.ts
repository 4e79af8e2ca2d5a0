import { useEffect, useState } from 'react';

import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { useViewState } from '../../core/useController';
import type { AccessContext } from '../../navigation/access';
import { useLatest } from '../../navigation/useLatest';
import { type ComposerPorts, createCommentComposer } from '../comments/createCommentComposer';
import type { CommentPorts } from '../comments/sendComment';
import { canManageAndroidPost } from './canManageAndroidPost';
import { createPostActions } from './createPostActions';
import { createPostPage, type PostPagePorts } from './createPostPage';

interface PostPageOptions
  extends Pick<PostPagePorts, 'token' | 'postId'>, Pick<ComposerPorts, 'refreshComments' | 'onReplied'> {
  access: AccessContext | null;
  checkReplyTarget?: CommentPorts['checkReplyTarget'];
  interactions: ReturnType<PostPagePorts['interactions']>;
}

/** What happens on the page of one post. Its token and its post never change. */
export function usePostPage(options: PostPageOptions) {
  const latest = useLatest(options);
  const [{ page, composer, actions }] = useState(() => {
    const { token, postId } = options;
    const ports = { token, postId, request: apiRequest };
    const opened = createPostPage({
      ...ports,
      onSessionExpired: notifySessionExpiredFromExternal,
      interactions: () => latest.current.interactions,
    });
    return {
      page: opened,
      composer: createCommentComposer({
        ...ports,
        page: opened,
        userId: () => latest.current.access?.userId ?? null,
        refreshComments: (afterReply) => latest.current.refreshComments(afterReply),
        replyCheck: () => latest.current.checkReplyTarget,
        onReplied: () => latest.current.onReplied(),
      }),
      actions: createPostActions({
        ...ports,
        page: opened,
        canManage: ({ communityId }) => canManageAndroidPost(latest.current.access, communityId),
      }),
    };
  });
  useEffect(() => page.open(), [page]);
  return {
    page,
    composer,
    actions,
    state: useViewState(page),
    writing: useViewState(composer),
  };
}
