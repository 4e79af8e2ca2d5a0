import { useEffect, useState, useSyncExternalStore } from 'react';

import { apiRequest } from '../../core/api';
import { createPlazaFeed } from './createPlazaFeed';

/** The feed behind the plaza screen, for as long as the screen lives. */
export function usePlazaFeed(token: string) {
  const [feed] = useState(() => createPlazaFeed(apiRequest));
  const state = useSyncExternalStore(feed.listen, feed.getState);
  useEffect(() => {
    feed.show(token, feed.getState().filter);
    return feed.stop;
  }, [feed, token]);
  return { feed, state };
}
