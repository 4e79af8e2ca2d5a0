import type { Route } from '../../navigation/routes';
import { Button, Notice, Screen, SectionTitle } from '../../ui/widgets';

/** Stands where nobody has built the screen yet. */
export function ScreenPlaceholder({ route, onBack }: { route: Route; onBack?: () => void }) {
  return (
    <Screen>
      <SectionTitle>{route.screen}</SectionTitle>
      <Notice>这个页面还没有建好。</Notice>
      {onBack && <Button title="返回" variant="light" onPress={onBack} />}
    </Screen>
  );
}
