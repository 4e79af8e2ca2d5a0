import { useState } from 'react';

import { accessContextPath } from '../../core/session/memberAccess';
import { useReading } from '../../core/useReading';
import type { CommunityRead } from '../createCommunityReads';
import { type HomeView, readHomeView } from './homeCommunity';

/** The community with the member's place in it; null until both are read, and after a failure. */
export function useHomeView(accountId: string, communityId: string, read: CommunityRead) {
  const [simulatedOn, setSimulatedOn] = useState<HomeView | null>(null);
  const reading = useReading([accountId, communityId, read], {
    async read(signal) {
      const [community, access] = await Promise.all([
        read(`/communities/${encodeURIComponent(communityId)}`, signal, false),
        read(accessContextPath(communityId), signal),
      ]);
      return readHomeView(community, access, { communityId, accountId });
    },
    failure: '社群资料读取失败，请重试',
  });
  const { value } = reading;
  return {
    ...reading,
    value: value && value === simulatedOn ? asMember(value) : value,
    /** Shows the reader as a member until the community is read again. */
    simulateMembership: () => setSimulatedOn(value),
  };
}

const asMember = ({ community }: HomeView): HomeView => ({
  isMember: true,
  community: { ...community, currentUserRole: 'member' },
});
