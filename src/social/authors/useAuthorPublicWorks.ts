import { useEffect, useState } from 'react';

import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { useViewState } from '../../core/useController';
import { createAuthorWorks } from './createAuthorWorks';

export interface AuthorPublicWorksOptions {
  token: string;
  authorId: string;
  /** This becomes another function whenever the page is shown or hidden, or the app comes or goes. */
  isCurrent: () => boolean;
}

/** The works behind an author's page. Another session or author needs a new instance. */
export function useAuthorPublicWorks({ token, authorId, isCurrent }: AuthorPublicWorksOptions) {
  const [works] = useState(() =>
    createAuthorWorks({
      token,
      authorId,
      request: apiRequest,
      onSessionExpired: notifySessionExpiredFromExternal,
    }),
  );
  const state = useViewState(works);
  useEffect(() => works.open(isCurrent), [works, isCurrent]);
  const { select, loadMore, refresh, retry } = works;
  return {
    ...state,
    hasMore: state.loaded && state.page < state.pageCount,
    select,
    loadMore,
    refresh,
    retry,
  };
}
