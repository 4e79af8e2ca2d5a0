import { memo } from 'react';

import type { Route } from '../../navigation/routes';
import { CandidateUnavailable } from './CandidateUnavailable';
import { LoadedScreen } from './LoadedScreen';
import { ScreenBoundary } from './ScreenBoundary';
import { screenArguments, type Shell } from './screenArguments';
import { screenOfRoute } from './screenOfRoute';

interface RouteScreenProps {
  route: Route;
  shell: Shell;
  onBack?: () => void;
}

/** The screen of a route with what the shell gives it. Drawn again only when one of the two changes. */
export const RouteScreen = memo(function RouteScreen({ route, shell, onBack }: RouteScreenProps) {
  const name = screenOfRoute(route);
  if (!name) return null;
  if (typeof name === 'object') return <CandidateUnavailable title={name.closed} />;
  return (
    <ScreenBoundary route={route} onBack={onBack}>
      <LoadedScreen name={name} given={screenArguments[name](shell, route)} />
    </ScreenBoundary>
  );
});
