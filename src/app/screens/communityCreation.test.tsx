/*
 * Follows the creation of a community from the typed name through the journal on the device to the
 * POST and its reply. Most tests render the Android variant inside a navigation state; one renders
 * the plain screen, and the last group drives the creation object with no screen at all. They
 * share a sandbox and a session that are made anew before each test. The recurring question is
 * which phase the journal's record ends in when a reply is refused, altered, late or not awaited,
 * since that decides whether the member may submit again.
 */
import { render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';

import { createAndroidNavigationState } from '../navigation/createAndroidNavigationState';
import { isEnabled, leaveAndReturn, press, type } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import { AndroidNavigationContext } from '../../navigation/navigationContext';
import { createRoute } from '../../navigation/routes';
import { setAppState } from '../../platform/appLifecycle.node';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { IOSRouteContext } from '../../ui/ios/routeContext';
import { communityCreationJournal } from '../../communities/creation/communityCreationJournal';
import { createCommunityCreation } from '../../communities/creation/createCommunityCreation';
import { CreateCommunityScreen } from '../../communities/creation/CreateCommunityScreen';
import { androidCreationRules, plainCreationRules } from '../../communities/creation/creationRules';
import {
  IOSCreateCommunityScreen,
  type IOSCreateCommunityScreenProps,
} from '../../communities/creation/IOSCreateCommunityScreen';

const POST = 'POST /communities';
/**
 * The field is found by its placeholder. The plain screen has another one, which is why `fill`
 * takes the field as an argument.
 */
const NAME = '2-100 个字符';
const PENDING = '创建结果暂未确认，请稍后查看，不要重复提交。';

let sandbox: ReturnType<typeof connectSandbox>;
let session: { accountId: string; token: string };
// The store is replaced before anything signs in or opens a journal, so no record from an earlier
// test can turn up as a pending creation.
beforeEach(async () => {
  setSecureStore(createMemoryStore());
  setAppState('active');
  sandbox = connectSandbox();
  const { zhou } = sandbox.world.accounts;
  session = { accountId: zhou.id, token: await sandbox.signIn(zhou) };
});

const journal = () => communityCreationJournal(session.accountId);
/**
 * Reads the stored record and not the screen, so a test can tell what would still be known after a
 * restart. The result is undefined while there is no record or no operation in it.
 */
const phase = async () => (await journal().read())?.operation?.phase;

/**
 * The given props are spread last and so win over the defaults. Navigation is real rather than
 * mocked, which lets tests check the current route, and its question about discarding is answered
 * with no unless a test says otherwise.
 */
function show(props: Partial<IOSCreateCommunityScreenProps> = {}) {
  const askToDiscard = vi.fn(async () => false);
  const navigation = createAndroidNavigationState(askToDiscard);
  navigation.synchronize('scope', { screen: 'createCommunity' });
  render(
    <AndroidNavigationContext value={navigation}>
      <IOSCreateCommunityScreen
        {...session}
        access={null}
        navigate={(to, id) => void navigation.move(createRoute(to, id), () => {})}
        onActivate={async () => true}
        {...props}
      />
    </AndroidNavigationContext>,
  );
  return { navigation, askToDiscard };
}

async function fill(name = ' 夜跑团 ', field = NAME) {
  await screen.findByPlaceholderText(field);
  type(field, name);
}

test('a community is created and entered, and the screen holds the member meanwhile', async () => {
  const { navigation } = show();
  // Three characters are typed but only one remains without the blanks, which is below the minimum
  // of 2, so the button stays disabled.
  await fill(' 夜 ');
  expect(isEnabled('提交审核')).toBe(false);
  await fill();
  // The hold keeps the creation unconfirmed while the back button is tried. The route must not
  // change before the reply is in.
  const answer = sandbox.faults.hold(POST);
  await press('提交审核');
  await screen.findByText('正在确认创建结果');
  await press('返回');
  expect(navigation.currentRoute().screen).toBe('createCommunity');
  answer();
  await screen.findByText('社群已创建，正在等待平台审核');
  // One POST only, with the blanks around the name removed.
  expect(sandbox.sent(POST)).toMatchObject([{ key: null, body: { name: '夜跑团', joinFeeMinor: 0 } }]);

  await press('进入我的社群');
  // The sandbox's newest community is the last in its list, so its id is the one the route must
  // carry.
  const entityId = sandbox.world.communities.all.at(-1)?.id;
  await waitFor(() => expect(navigation.currentRoute()).toEqual({ screen: 'community', entityId }));
});

// These refusals settle that nothing was created, so the form may be opened again and sent once
// more. The fault applies to a single request, which is why the second press succeeds.
test.each([
  [422, '创建未完成，请保留本机记录后重试'],
  [409, '内容或状态已变化，请刷新查看，先不要重复提交'],
  [401, '登录已过期，请重新登录'],
])('after a %i the form is back as typed', async (refuse, sentence) => {
  const expired = watchSessionExpiry();
  sandbox.faults.once(POST, { refuse });
  show();
  await fill();
  await press('提交审核');
  await screen.findByText(sentence);
  // The blanks are still there: trimming applies to what is sent and must not alter what the
  // member sees. Only the 401 may report the session as expired.
  expect(screen.getByPlaceholderText(NAME)).toHaveProperty('value', ' 夜跑团 ');
  expect(expired).toHaveBeenCalledTimes(refuse === 401 ? 1 : 0);
  await press('提交审核');
  await screen.findByText('社群已创建');
});

// Neither fault tells whether the community exists: a 503 may follow a finished creation, and a
// reply with another name doesn't match what was asked for. So the record stays pending and the
// form is not offered again, even after a trip to another app.
test.each([{ refuse: 503 }, { change: 'name', to: '别的' }])('%o leaves it pending', async (fault) => {
  sandbox.faults.once(POST, fault);
  show();
  await fill();
  await press('提交审核');
  await screen.findByText(PENDING);
  await leaveAndReturn();
  await screen.findByText('正在确认创建结果');
});

test('a request that the app leaves behind stays pending', async () => {
  const answer = sandbox.faults.hold(POST);
  show();
  await fill();
  await press('提交审核');
  await screen.findByText('正在确认创建结果');
  // The reply is released only after the app has been away, so it comes too late to settle the
  // record, although the sandbox has accepted the creation.
  await leaveAndReturn();
  answer();
  await screen.findByText(PENDING);
  expect(await phase()).toBe('pending');
});

test('nothing is sent when the app leaves while the record is written', async () => {
  const store = createMemoryStore();
  setSecureStore({
    ...store,
    // The promise resolves only after the app has gone to the background, which puts the departure
    // exactly between writing the record and sending the request. The record must then say that
    // nothing was sent, so that a later attempt is allowed.
    write: (...given) => store.write(...given).then(() => setAppState('background')),
  });
  show();
  await fill();
  await press('提交审核');
  await waitFor(async () => expect(await phase()).toBe('not_sent'));
  expect(sandbox.sent(POST)).toEqual([]);
});

test('typing outlasts a trip to the background, and gives way to a draft that has moved on', async () => {
  const { askToDiscard } = show();
  await fill('初稿');
  await press('保存本机草稿');
  await screen.findByText('本机草稿已保存');
  await fill('二稿');
  // The second text was typed but not saved. On return it must win over the stored first one,
  // which the screen could otherwise read back over it.
  await leaveAndReturn();
  await screen.findByDisplayValue('二稿');
  await press('返回');
  expect(askToDiscard).toHaveBeenCalledOnce();

  // Writes straight to the journal, behind the screen's back. The screen's idea of the record is
  // now outdated, so submitting has to stop before the POST, and the other text appears only after
  // an explicit new read.
  await journal().save({ name: '别处的稿', description: '' }, 1, () => true);
  await press('提交审核');
  await screen.findByText('操作结果还没确认，请刷新查看原记录，先不要重复提交');
  await press('重新读取本机创建记录');
  await screen.findByDisplayValue('别处的稿');
  expect(sandbox.sent(POST)).toEqual([]);
});

// In the first case the shell would agree, so zero calls to `onActivate` show that the mismatch
// stopped the entry earlier. In the second the community matches, the shell is asked once and
// refuses. Both end with the same sentence and an unchanged route.
test.each([
  ['the server names another community', 'birds', true],
  ['the shell says no', 'reading', false],
] as const)('an owner stays outside when %s', async (_, place, answer) => {
  const { id, name } = sandbox.world.communities[place];
  const communities = [{ communityId: id, name, membershipRole: 'creator' }];
  const access = { userId: session.accountId, contextVersion: '1', currentCommunity: null, communities };
  const onActivate = vi.fn(async () => answer);
  const { navigation } = show({ access, onActivate });
  await screen.findByText('你已经创建过社群');
  await press('查看社群年度方案与续费');
  await screen.findByText('暂时无法进入社群，请稍后重试。创建记录已保留。');
  expect(onActivate).toHaveBeenCalledTimes(answer ? 0 : 1);
  expect(navigation.currentRoute().screen).toBe('createCommunity');
});

// The blank in the id makes the journal refuse it. The screen has to turn that into a message
// instead of failing while it renders.
test('an account id that the journal refuses gets a sentence', async () => {
  show({ accountId: 'a b' });
  await screen.findByText('暂时无法读取本机创建记录，请保留原记录后重试');
});

test('the plain screen reads only in focus, and leads to the directory after a creation', async () => {
  const navigate = vi.fn();
  const page = (focused: boolean) => (
    <IOSRouteContext value={{ native: false, focused, setTitle() {}, setUnsaved() {} }}>
      <CreateCommunityScreen {...session} navigate={navigate} />
    </IOSRouteContext>
  );
  // Rendered without focus first, where the button for reading again is disabled, then drawn anew
  // with focus so that the same mounted screen starts to read.
  const { rerender } = render(page(false));
  expect(isEnabled('重新读取本机创建记录')).toBe(false);
  rerender(page(true));
  // The two faults are used up in order: the first POST is refused, the second succeeds but
  // reports the community as active. That status leads to the sentence that doesn't mention a
  // review.
  sandbox.faults.once(POST, { refuse: 422 });
  sandbox.faults.once(POST, { change: 'status', to: 'active' });
  await fill('夜跑团', '社群名称（2—100字）');
  await press('确认创建社群');
  await screen.findByText('创建未完成，请核对信息后重试');
  await press('确认创建社群');
  await screen.findByText('社群已创建，请查看社群详情');
  await press('查询我的社群');
  expect(navigate).toHaveBeenCalledWith('communities', 'discover');
});

// The two rule sets treat a late reply differently. With the Android rules it is ignored once the
// screen has gone and the record stays pending; with the plain rules it is still written down as
// confirmed.
test.each([
  ['the Android screen', 'pending', androidCreationRules],
  ['the plain screen', 'confirmed', plainCreationRules],
])('a reply that comes after %s has gone leaves the record %s', async (_, outcome, rules) => {
  const creation = createCommunityCreation(session.accountId, session.token, rules);
  // Read through the callback at the time of each check, so setting it to false later is how the
  // test makes the screen go away.
  let isThere = true;
  creation.open(() => isThere);
  await waitFor(() => expect(creation.getSnapshot().loaded).toBe(true));
  creation.type({ name: '夜跑团' });
  const answer = sandbox.faults.hold(POST);
  const submitted = creation.submit();
  // Waits until the request has been sent. Going away sooner would test a creation that is stopped
  // before sending.
  await waitFor(() => expect(sandbox.sent(POST)).toHaveLength(1));
  isThere = false;
  answer();
  await submitted;
  expect(await phase()).toBe(outcome);
});
