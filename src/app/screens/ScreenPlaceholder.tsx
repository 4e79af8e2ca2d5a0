import type { Navigate, Route } from '../../navigation/routes';
import { Button, Notice, Row, Screen, SectionTitle } from '../../ui/widgets';
import { screensWithoutEntry } from './screensWithoutEntry';

interface ScreenPlaceholderProps {
  route: Route;
  navigate: Navigate;
  onBack?: () => void;
}

/** Stands where nobody has built the screen yet. On the account tab it also opens what nothing else does. */
export function ScreenPlaceholder({ route, navigate, onBack }: ScreenPlaceholderProps) {
  const { screen } = route;
  const entries = screen === 'account' ? screensWithoutEntry() : [];
  return (
    <Screen>
      <SectionTitle>{screen}</SectionTitle>
      <Notice>这个页面还没有建好。</Notice>
      {onBack && <Button title="返回" variant="light" onPress={onBack} />}
      {entries.length > 0 && <SectionTitle>已经建好、暂时从这里进入的页面</SectionTitle>}
      {entries.map((entry) => (
        <Row key={entry} title={entry} onPress={() => navigate(entry)} />
      ))}
    </Screen>
  );
}
