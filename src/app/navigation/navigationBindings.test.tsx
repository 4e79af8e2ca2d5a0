import { act, fireEvent, render, screen } from '@testing-library/react';
import { type ReactNode, useState } from 'react';
import { Text, TextInput, View } from 'react-native';
import { beforeEach, expect, test } from 'vitest';

import { AndroidCommunityDirectoryReturnSurface } from '../../navigation/AndroidCommunityDirectoryReturnSurface';
import { useAndroidGestureExclusion } from '../../navigation/gestureExclusion';
import { AndroidNavigationContext } from '../../navigation/navigationContext';
import type { AndroidNavigationState } from '../../navigation/navigationState';
import { useAndroidReturnScene } from '../../navigation/returnScene';
import { type AppScreen, type Route, createRoute, isRootTab } from '../../navigation/routes';
import { useAndroidLocalBack } from '../../navigation/useAndroidLocalBack';
import { useAndroidPendingChanges } from '../../navigation/useAndroidPendingChanges';
import { useAndroidRootTabs } from '../../navigation/useAndroidRootTabs';
import { AndroidAuthorReturnSurface } from './AndroidAuthorReturnSurface';
import { AndroidCommunitySwitcherServices } from './AndroidCommunitySwitcherServices';
import { AndroidRootGestureSurface } from './AndroidRootGestureSurface';
import { createAndroidNavigationState } from './createAndroidNavigationState';

const scope = { accountId: 'u1', sessionKey: 't1', communityId: 'c1', accessVersion: 'v1' };

let navigation: AndroidNavigationState;
let questions: number;
let show: (route: Route) => void;

beforeEach(() => {
  questions = 0;
  navigation = createAndroidNavigationState(async () => {
    questions += 1;
    return true;
  });
});

/** A shell without bars: it shows whatever the navigation state commits. */
function Shell({ children }: { children: (route: Route) => ReactNode }) {
  const [route, setRoute] = useState<Route>({ screen: 'plaza' });
  navigation.synchronizeScope(scope, route);
  show = setRoute;
  return (
    <AndroidNavigationContext.Provider value={navigation}>
      <AndroidRootGestureSurface
        route={route}
        onNavigate={setRoute}
        onBack={() => navigation.back(null, setRoute, () => {})}
      >
        {children(route)}
      </AndroidRootGestureSurface>
    </AndroidNavigationContext.Provider>
  );
}

const go = (to: AppScreen, entityId?: string) =>
  act(async () => {
    await navigation.move(createRoute(to, entityId), show);
  });
const back = () => act(async () => void navigation.back(null, show, () => {}));

function Editor() {
  const [text, setText] = useState('');
  const [preview, setPreview] = useState(true);
  useAndroidPendingChanges('profile', text !== '', () => setText(''));
  useAndroidLocalBack('profile', preview, () => setPreview(false));
  return (
    <>
      <TextInput aria-label="昵称" value={text} onChangeText={setText} />
      {preview && <Text>预览</Text>}
    </>
  );
}

test('an editor guards its route while it is mounted, with what it holds now', async () => {
  render(<Shell>{(route) => (route.screen === 'profile' ? <Editor /> : <Text>{route.screen}</Text>)}</Shell>);
  await go('profile');
  await back();
  expect(screen.queryByText('预览')).toBeNull();
  fireEvent.change(screen.getByLabelText('昵称'), { target: { value: '新名字' } });
  await back();
  expect(questions).toBe(1);
  screen.getByText('plaza');

  await go('profile');
  await back();
  await back();
  expect(questions).toBe(1);
  screen.getByText('plaza');
});

function Page({ name }: { name: string }) {
  const { visible, revision } = useAndroidReturnScene();
  return <TextInput aria-label={name} placeholder={visible ? `第${revision}次返回` : '隐藏'} />;
}

test('a search keeps what was typed while a post from it is on show', async () => {
  render(
    <Shell>
      {(route) => (
        <AndroidAuthorReturnSurface scopeKey="u1" route={route}>
          {isRootTab(route.screen) ? null : <Page name={route.screen} />}
        </AndroidAuthorReturnSurface>
      )}
    </Shell>,
  );
  await go('search');
  fireEvent.change(screen.getByRole('textbox', { name: 'search' }), { target: { value: '茶' } });
  await go('postDetail', 'p1');
  expect(screen.getAllByRole('textbox')).toHaveLength(1);
  expect(screen.getByLabelText('search').getAttribute('placeholder')).toBe('隐藏');
  await back();
  const search = screen.getByRole<HTMLInputElement>('textbox', { name: 'search' });
  expect([search.value, search.placeholder]).toEqual(['茶', '第1次返回']);
  expect(screen.queryByLabelText('postDetail')).toBeNull();
  await go('plaza');
  expect(screen.queryByLabelText('search')).toBeNull();
});

test('the directory waits behind a community that was opened from it, and behind no other', async () => {
  render(
    <Shell>
      {(route) => (
        <AndroidCommunityDirectoryReturnSurface
          scopeKey="u1"
          active={route.entityId === 'discover'}
          directory={<Page name="directory" />}
        >
          <Text>社群主页</Text>
        </AndroidCommunityDirectoryReturnSurface>
      )}
    </Shell>,
  );
  screen.getByText('社群主页');
  await go('communities', 'discover');
  fireEvent.change(screen.getByLabelText('directory'), { target: { value: '茶' } });
  await go('community', 'c2');
  expect(screen.queryByRole('textbox')).toBeNull();
  await back();
  expect(screen.getByRole<HTMLInputElement>('textbox').value).toBe('茶');
  act(() => show({ screen: 'community', entityId: 'c2' }));
  screen.getByText('社群主页');
  expect(screen.queryByLabelText('directory')).toBeNull();
});

function Feed() {
  const [tab, setTab] = useState(0);
  const exclude = useAndroidGestureExclusion();
  const select = useAndroidRootTabs('plaza', tab, 2, (index) => {
    setTab(index);
    return true;
  });
  return (
    <>
      <Text onPress={() => select(0)}>第{tab}栏</Text>
      <View onTouchStart={exclude}>
        <Text>轮播</Text>
      </View>
    </>
  );
}

async function drag(on: string, distance: number) {
  const target = screen.getByText(on);
  const touch = (pageX: number) => ({
    identifier: 0,
    target,
    pageX,
    pageY: 300,
    clientX: pageX,
    clientY: 300,
  });
  const event = (x: number, lifted = false) => ({
    touches: lifted ? [] : [touch(x)],
    changedTouches: [touch(x)],
  });
  await act(async () => {
    fireEvent.touchStart(target, event(200));
    await new Promise((resolve) => setTimeout(resolve, 5));
    fireEvent.touchMove(target, event(200 + distance));
    fireEvent.touchEnd(target, event(200 + distance, true));
  });
}

test('a finger walks through the inner tabs and on to the next page', async () => {
  render(<Shell>{(route) => (route.screen === 'plaza' ? <Feed /> : <Text>{route.screen}</Text>)}</Shell>);
  await drag('轮播', -120);
  await drag('第0栏', -120);
  screen.getByText('第1栏');
  await act(async () => fireEvent.click(screen.getByText('第1栏')));
  await drag('第0栏', -120);
  await drag('第1栏', -120);
  screen.getByText('communities');
});

test('the services lead to the directory, the rankings and a new community; codes are not open yet', () => {
  const visited: unknown[] = [];
  render(
    <AndroidCommunitySwitcherServices
      redemptionEnabled={false}
      navigate={(...place) => visited.push(place.join(' '))}
    />,
  );
  for (const tile of screen.getAllByRole('button')) fireEvent.click(tile);
  expect(visited).toEqual(['communities discover', 'communities rankings', 'createCommunity']);
  const codes = screen.getByRole('button', { name: '输入兑换码' });
  expect([codes.getAttribute('aria-disabled'), codes.textContent]).toEqual(['true', '输入兑换码暂未开放']);
});
