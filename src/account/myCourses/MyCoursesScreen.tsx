import { useContext } from 'react';

import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { useLease } from '../../core/currentness/useLease';
import { useScoped } from '../../core/currentness/useScoped';
import { myCoursesReturnState } from '../../courses/catalogue/courseListReturnState';
import { createAndroidMyCoursesClient } from '../../courses/mine/createAndroidMyCoursesClient';
import { AndroidNavigationContext } from '../../navigation/navigationContext';
import type { Navigate } from '../../navigation/routes';
import { useOpaqueRenderKey } from '../../navigation/useOpaqueRenderKey';
import { AndroidScrollMemoryContext } from '../../ui/scrollMemory/AndroidScrollMemoryContext';
import { Notice, Screen } from '../../ui/widgets';
import { MyCoursesList } from './MyCoursesList';

export interface MyCoursesScreenProps {
  token: string;
  navigate: Navigate;
}

const onSessionExpired = () =>
  notifySessionExpiredFromExternal('登录已过期，请重新登录', 'MY_COURSES_SESSION_EXPIRED');

/** The courses that the member has or had. An entitlement can end at any time, so each return reads them anew. */
export function AndroidMyCoursesScreen({ token, navigate }: MyCoursesScreenProps) {
  const navigation = useContext(AndroidNavigationContext);
  const ownScope = useScoped([token], () => ({}));
  const scope = navigation?.scopeIdentity() ?? ownScope;
  const lease = useLease([token, navigation, scope]);
  const session = useScoped([lease], () => {
    const isCurrent = () => lease.isCurrent() && (!navigation || navigation.scopeIdentity() === scope);
    return {
      isCurrent,
      client: createAndroidMyCoursesClient({ token, request: apiRequest, isCurrent, onSessionExpired }),
      returnState: myCoursesReturnState(navigation ?? ownScope, scope),
    };
  });
  const sessionKey = useOpaqueRenderKey(session);

  if (!lease.active) {
    return (
      <Screen androidCompact>
        <Notice>回到前台后重新核对课程权益</Notice>
      </Screen>
    );
  }
  return (
    <AndroidScrollMemoryContext.Provider value={session.returnState.offsets}>
      <MyCoursesList key={sessionKey} {...session} navigate={navigate} />
    </AndroidScrollMemoryContext.Provider>
  );
}

export { AndroidMyCoursesScreen as MyCoursesScreen };
