import type { Route } from '../../navigation/routes';
import { Button, Notice, Row, Screen, SectionTitle } from '../../ui/widgets';
import type { Shell } from './screenArguments';
import { screensWithoutEntry } from './screensWithoutEntry';

interface ScreenPlaceholderProps {
  route: Route;
  shell: Shell;
  onBack?: () => void;
}

/**
 * Stands where nobody has built the screen yet. Until there are an account page and settings, it also signs
 * out, and opens the built screens that nothing else leads to.
 */
export function ScreenPlaceholder({ route: { screen }, shell, onBack }: ScreenPlaceholderProps) {
  const communityId = shell.access?.currentCommunity?.communityId;
  const entries = screen === 'account' ? screensWithoutEntry(communityId) : [];
  const signsOut = screen === 'account' || screen === 'settings';
  return (
    <Screen>
      <SectionTitle>{screen}</SectionTitle>
      <Notice>这个页面还没有建好。</Notice>
      {onBack && <Button title="返回" variant="light" onPress={onBack} />}
      {entries.length > 0 && <SectionTitle>已经建好、暂时从这里进入的页面</SectionTitle>}
      {entries.map((entry) => (
        <Row
          key={entry.screen}
          title={entry.screen}
          onPress={() => shell.navigate(entry.screen, entry.entityId)}
        />
      ))}
      {signsOut && (
        <Button
          title="退出当前账号"
          variant="light"
          onPress={() => void shell.onLogout()}
          testID="settings-logout"
        />
      )}
    </Screen>
  );
}
