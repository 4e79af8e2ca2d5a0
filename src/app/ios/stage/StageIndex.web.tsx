import type { Navigate } from '../../../navigation/routes';
import { useIOSRouteTitle } from '../../../ui/ios/routeContext';
import { Row, Screen } from '../../../ui/widgets';
import { routeAt, stageIndex } from './addresses.web';

export function StageIndex({ navigate }: { navigate: Navigate }) {
  useIOSRouteTitle('index');
  return (
    <Screen>
      {stageIndex().map((address) => {
        const { screen, entityId } = routeAt(address);
        return <Row key={address} title={address} onPress={() => navigate(screen, entityId)} />;
      })}
    </Screen>
  );
}
