import { useRef } from 'react';

import { API_URL } from '../../core/api';
import { readMemberAccess } from '../../core/session/memberAccess';
import type { AccessContext } from '../../navigation/access';
import { AndroidCommunityDirectoryReturnSurface } from '../../navigation/AndroidCommunityDirectoryReturnSurface';
import type { Navigate } from '../../navigation/routes';
import { useIsShown } from '../../navigation/SceneLayer';
import { CommunityAndroid } from '../home/CommunityAndroid';
import { CommunityDirectoryScreen } from './CommunityDirectoryScreen';

export interface CommunitiesProps {
  accountId: string;
  token: string;
  access: AccessContext | null;
  navigate: Navigate;
  onSelectCommunity: (communityId: string) => Promise<boolean>;
  onRefreshAccess: () => Promise<AccessContext | null>;
  /** The member asked for the directory. */
  discover?: boolean;
  /** Handed on to the community's home. */
  acceptanceSandbox?: boolean;
}

/** The communities tab: the home of the current community or, without one, the directory. */
export function CommunitiesAndroid({ access: given, discover = false, ...member }: CommunitiesProps) {
  const { accountId, token, navigate } = member;
  const access = given?.userId === accountId ? given : null;
  const { communityId, contextVersion } = readMemberAccess(access);
  const isDirectory = discover || !communityId;
  // Each change of community builds all tabs anew; the home waits until somebody looks at it.
  const isShown = useIsShown();
  const isHomeOpen = useRef(false);
  isHomeOpen.current = !isDirectory && (isShown || isHomeOpen.current);
  return (
    <AndroidCommunityDirectoryReturnSurface
      scopeKey={JSON.stringify([API_URL, accountId, token, communityId, contextVersion])}
      active={isDirectory}
      directory={
        <CommunityDirectoryScreen {...member} access={access} showBack={discover && communityId !== null} />
      }
    >
      {communityId && isHomeOpen.current && (
        <CommunityAndroid
          {...member}
          access={access}
          communityId={communityId}
          androidRootPage
          onDiscoverCommunities={() => navigate('communities', 'discover')}
        />
      )}
    </AndroidCommunityDirectoryReturnSurface>
  );
}
export { CommunitiesAndroid as CommunitiesScreen };
