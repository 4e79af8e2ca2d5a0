import { apiRequest } from '../../core/api';
import { useLease } from '../../core/currentness/useLease';
import { useScoped } from '../../core/currentness/useScoped';
import { hasNextPage } from '../../core/paging/pages';
import { useController } from '../../core/useController';
import { createManagedContentClient } from './createManagedContentClient';
import { createManagedContentJourney } from './createManagedContentJourney';
import type { ManagedContentKind } from './managedContentPage';

interface JourneyScope {
  accountId: string;
  token: string;
  communityId: string;
  kind: ManagedContentKind;
}

export type ManagedContentJourney = ReturnType<typeof useManagedContentJourney>;

/** The list is empty while the app is in the background, and is read again at every return. */
export function useManagedContentJourney({ accountId, token, communityId, kind }: JourneyScope) {
  const scope = [accountId, token, communityId, kind];
  const depth = useScoped(scope, () => ({ pages: 1 }));
  const { isCurrent } = useLease(scope);
  const [state, { refresh, loadMore }] = useController(() => {
    const client = createManagedContentClient(
      { accountId, token, request: apiRequest, isCurrent },
      communityId,
    );
    return createManagedContentJourney({ client, kind, depth, isCurrent });
  }, [isCurrent]);
  return { ...state, hasMore: state.ready && hasNextPage(state), refresh, loadMore, isCurrent };
}
