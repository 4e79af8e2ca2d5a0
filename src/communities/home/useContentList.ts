import { useEffect } from 'react';

import { recordOf } from '../../core/json';
import { readEntries } from '../../core/paging/listReply';
import { withPageParams } from '../../core/paging/pages';
import { usePagedList } from '../../core/paging/usePagedList';
import { useFreshList } from '../../navigation/useFreshList';
import { blockedAuthors } from '../../social/blockedAuthors';
import type { CommunityRead } from '../createCommunityReads';
import { type CommunityContent, type ContentKind, contentKinds, readContent } from './communityContent';

/** What a community has of one kind. Only members are shown it, so nothing is asked for anyone else. */
export function useContentList(
  kind: ContentKind,
  communityId: string,
  isMember: boolean,
  read: CommunityRead,
  offset: () => number,
) {
  const list = usePagedList<CommunityContent>({
    scopeKey: `${kind}:${isMember}`,
    paused: !isMember,
    identify: ({ id }) => id,
    // A merge would put what is new behind the last row.
    replaceOnRefresh: 'atReply',
    loadPage: async (page, pageSize, signal) => {
      const path = withPageParams(contentKinds[kind].path(encodeURIComponent(communityId)), page, pageSize);
      return readEntries(await read(path, signal), (entry) => readContent(kind, entry));
    },
  });
  // On the tab, a post that the member has just published would be missing.
  useFreshList(list, offset);
  const { updateItems } = list;
  useEffect(
    () =>
      blockedAuthors.add((authorId) =>
        updateItems((items) => items.filter(({ record }) => recordOf(record.author).id !== authorId)),
      ),
    [updateItems],
  );
  return list;
}
