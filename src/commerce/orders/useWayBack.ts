import { useContext } from 'react';

import { AndroidNavigationContext } from '../../navigation/navigationContext';
import type { Navigate, Route } from '../../navigation/routes';
import type { WayBack } from './ordersBack';

/** A button that leaves the orders. A press that comes after the session or the route has changed does nothing. */
export function useWayBack(
  navigate: Navigate,
  wayFrom: (previous: Route | null | undefined) => WayBack,
  entityId?: string,
) {
  const navigation = useContext(AndroidNavigationContext);
  const identity = navigation?.scopeIdentity();
  const { target, backLabel } = wayFrom(navigation?.previousRoute());

  function isStillHere(): boolean {
    if (!navigation) return true;
    const route = navigation.currentRoute();
    const isSameView = route.screen === 'orders' && (!entityId || route.entityId === entityId);
    return isSameView && navigation.scopeIdentity() === identity;
  }

  const goBack = () => {
    if (isStillHere()) navigate(target.screen, target.entityId);
  };
  return { backLabel, goBack };
}
