import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { useState } from 'react';
import { beforeEach, expect, test } from 'vitest';

import { membershipOf } from '../../../sandbox/world/communities';
import { API_URL } from '../../core/api';
import { button, fill, isEnabled, press } from '../../core/testing/hands';
import { pressDialogButton } from '../../core/testing/pressDialogButton';
import { connectSandbox } from '../../core/testing/sandbox';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import { watchUnsavedEdits } from '../../navigation/testing/watchUnsavedEdits';
import { announcements } from '../../platform/accessibility.node';
import { setAppState } from '../../platform/appLifecycle.node';
import { createMemoryStore, setSecureStore, type StoredValues } from '../../platform/secureStore.node';
import { setOpenPaths } from '../../platform/shutPaths';
import { AndroidCommunityMembership } from './AndroidCommunityMembership';
import { keyedCommunityJoinStorageKey } from './keyed/keyedCommunityJoin';

let stored: StoredValues;
let sandbox: ReturnType<typeof connectSandbox>;
let token: string;
let changes: boolean[];
beforeEach(async () => {
  stored = new Map();
  setSecureStore(createMemoryStore(stored));
  setAppState('active');
  sandbox = connectSandbox();
  token = await sandbox.signIn();
  changes = [];
});

/** The section on a page that reads the community again after each change, as the home does. */
function Home({ place, agreement }: { place: 'kitchen' | 'birds' | 'solo' | 'reading'; agreement?: string }) {
  const [, setReads] = useState(0);
  const community = sandbox.world.communities[place];
  const accountId = sandbox.world.accounts.lin.id;
  const role = membershipOf(community, accountId)?.role ?? null;
  const joinAgreement = agreement ?? community.joinAgreement;
  return (
    <AndroidCommunityMembership
      accountId={accountId}
      token={token}
      community={{ ...community, joinAgreement, currentUserRole: role }}
      member={role !== null}
      onChanged={async (joined) => {
        changes.push(joined);
        setReads((count) => count + 1);
      }}
    />
  );
}

const tick = () => fireEvent.click(screen.getByRole('checkbox', { name: '同意社群加入协议' }));
const writes = () => sandbox.sent('POST').length;
const UNKNOWN = '原入群请求结果未知，记录已保留；不会重复提交。当前成员身份或申请状态不等于原请求回执。';
const KEPT = '原入群请求记录已保留，请查询当前状态；不会重复提交';

test('a reader of the agreement joins, leaves and may join again', async () => {
  const { rerender } = render(<Home place="kitchen" agreement="写清楚用量" />);
  await screen.findByText(/^本机没有可核对的原入群请求。/);
  tick();
  await press('免费加入');
  await screen.findByText('社群加入协议已更新，请先刷新并重新阅读同意');

  rerender(<Home place="kitchen" />);
  await press('免费加入');
  await screen.findByText('请先阅读并同意社群加入协议');
  tick();
  await press('免费加入');
  await press('退出社群');
  act(() => pressDialogButton('取消'));
  await press('退出社群');
  act(() => pressDialogButton('确认退出'));
  await waitFor(() => expect(isEnabled('免费加入')).toBe(true));
  screen.getByText('原成功回执已留档。如当前已退出，可重新核对条件后主动发起新的入群请求。');
  expect([changes, writes()]).toEqual([[true, false], 2]);
  expect(announcements).toEqual(['已加入社群', '已退出社群']);
});

test('an applicant sees how the application stands and cannot send another meanwhile', async () => {
  const { wrapper, asksOn } = watchUnsavedEdits();
  render(<Home place="birds" />, { wrapper });
  tick();
  fill('入群申请说明', '白头鹎');
  expect(asksOn('community')).toBe(true);
  await press('提交入群申请');
  await screen.findByText('入群申请已提交，请等待审核');
  expect(asksOn('community')).toBe(false);
  screen.getByText('申请状态：待审核');
  expect(isEnabled('提交入群申请')).toBe(false);

  Object.assign(sandbox.world.joinApplications.at(-1)!, { status: 'rejected', reviewReason: '名额已满' });
  await press('刷新申请状态');
  await screen.findByText('申请状态：未通过 · 名额已满');
  await waitFor(() => expect(isEnabled('提交入群申请')).toBe(true));
});

test('a request of unknown outcome blocks the next one, after a restart too', async () => {
  const { unmount } = render(<Home place="kitchen" />);
  sandbox.faults.once('POST /communities/{id}/join', { lost: 'before' });
  tick();
  await press('免费加入');
  await screen.findByText(KEPT);
  unmount();

  render(<Home place="kitchen" />);
  await screen.findByText(UNKNOWN);
  await press('刷新当前状态');
  await waitFor(() => expect(changes).toEqual([false]));
  expect([isEnabled('免费加入'), writes()]).toEqual([false, 1]);
});

test.each([
  [403, 0],
  [401, 1],
])('a joining refused with %i shows as refused, and leads to sign-in %i times', async (refuse, times) => {
  const expired = watchSessionExpiry();
  render(<Home place="kitchen" />);
  sandbox.faults.once('POST /communities/{id}/join', { refuse });
  tick();
  await press('免费加入');
  await screen.findByText('原请求已明确拒绝并留档。请重新核对条件与协议，再主动提交新的入群请求。');
  await waitFor(() => expect(isEnabled('免费加入')).toBe(true));
  expect([changes, expired.mock.calls.length]).toEqual([[], times]);
});

test('nothing is sent for a page that was left while the terms were read', async () => {
  const answer = sandbox.faults.hold('GET /communities/{id}');
  const { unmount } = render(<Home place="kitchen" />);
  tick();
  await press('免费加入');
  await waitFor(() => expect(sandbox.sent('GET /communities/{id}')).toHaveLength(1));
  unmount();
  answer();
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)));
  expect([changes, writes()]).toEqual([[], 0]);
});

test('an answer that comes while the app is away is dropped', async () => {
  const answer = sandbox.faults.hold('POST /communities/{id}/join');
  render(<Home place="kitchen" />);
  tick();
  await press('免费加入');
  await waitFor(() => expect(writes()).toBe(1));
  await act(async () => {
    setAppState('background');
    answer();
  });
  act(() => setAppState('active'));
  await screen.findByText(UNKNOWN);
  expect([changes, screen.queryByText(KEPT)]).toEqual([[], null]);
});

test('a request of the keyed kind closes this way in', async () => {
  const accountId = sandbox.world.accounts.lin.id;
  const communityId = sandbox.world.communities.kitchen.id;
  stored.set(keyedCommunityJoinStorageKey({ accountId, apiUrl: API_URL, communityId }), '?');
  render(<Home place="kitchen" />);
  await screen.findByText(/^检测到新协议原请求/);
  expect(isEnabled('免费加入')).toBe(false);
  button('刷新当前状态');
});

test.each([
  ['an owner', 'reading', ''],
  ['someone who would have to pay', 'solo', '当前为付费社群，请在已核验的支付流程中加入；不会按免费处理。'],
] as const)('%s finds nothing to press', async (_, place, sentence) => {
  const { container } = render(<Home place={place} />);
  await act(async () => {});
  expect(screen.queryAllByRole('button')).toEqual([]);
  expect(container.textContent).toContain(sentence);
});

test('a community with an odd identifier shows a sentence', () => {
  const community = { ...sandbox.world.communities.kitchen, id: 'abc', currentUserRole: null };
  const props = { accountId: 'lin', token, community, member: false, onChanged: async () => {} };
  render(<AndroidCommunityMembership {...props} />);
  screen.getByText('原记录标识不可验证，请重新进入核对');
});

test('with keyed joining open, an application whose reply was lost is found again', async () => {
  setOpenPaths(['androidKeyedCommunityJoinEnabled']);
  const { wrapper, asksOn } = watchUnsavedEdits();
  render(<Home place="birds" />, { wrapper });
  fill('入群申请说明', '白头鹎');
  expect(asksOn('community')).toBe(true);
  await press('提交入群申请');
  await screen.findByText('请先阅读并同意社群加入协议');
  tick();
  sandbox.faults.once('POST /communities/{id}/join-operations/{key}', { lost: 'after' });
  await press('提交入群申请');
  await screen.findByText('原入群请求已保留，请查询原结果；不会重复提交。');
  await press('查询原入群请求');
  await screen.findByText('原申请结果已确认，当前仍在等待审核');
  expect(asksOn('community')).toBe(false);
  expect(isEnabled('提交入群申请')).toBe(false);
  expect(sandbox.sent('POST')).toHaveLength(1);
});
