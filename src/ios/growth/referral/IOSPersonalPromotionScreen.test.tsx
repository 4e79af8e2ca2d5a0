/*
 * Runs the personal promotion screen against a sandbox server and checks when the referral shows,
 * when it may be opened, and what copying, sharing and posters do. `show` signs in and renders; a
 * test that needs a fault on the very first read prepares the sandbox itself and passes it in. The
 * poster module and the share sheet are test doubles whose calls are compared with what the screen
 * displayed.
 */
import { act, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { isEnabled, leaveAndReturn, press } from '../../../core/testing/hands';
import { connectSandbox } from '../../../core/testing/sandbox';
import { watchSessionExpiry } from '../../../core/testing/watchSessionExpiry';
import { setAppState } from '../../../platform/appLifecycle.node';
import { sharedContents, willShare } from '../../../platform/shareSheet.node';
import { setOpenPaths } from '../../../platform/shutPaths';
import { installPosterModule } from '../../testing/posterModule';
import { IOSPersonalPromotionScreen } from './IOSPersonalPromotionScreen';

const OPEN = 'POST /growth/me/referral';
const PENDING = '开通结果待核对，只查询原结果，不重复申请。';
const INVITED = 'GET /growth/me/invited-users/page';

/** `chen` has a referral that nobody has used, and `zhou` has none. */
async function show(name: 'chen' | 'zhou' = 'chen', sandbox = connectSandbox()) {
  const account = sandbox.world.accounts[name];
  const navigate = vi.fn();
  const props = { token: await sandbox.signIn(account), accountId: account.id, communityId: 'c', navigate };
  const { unmount } = render(<IOSPersonalPromotionScreen {...props} />);
  return { ...sandbox, account, navigate, unmount };
}

// The poster module is installed, yet the paths keep their defaults, so it is the closed paths
// that disable the buttons and hide the poster.
test('as shipped the code shows, and nothing leads outwards', async () => {
  installPosterModule();
  const { navigate, world, account } = await show();
  await screen.findByText('暂无成功注册的邀请记录');
  screen.getByText(world.referrals.get(account.id)!.code);
  expect(['复制邀请码', '复制邀请链接', '分享邀请链接'].filter(isEnabled)).toEqual([]);
  expect(screen.queryByText('邀请海报')).toBeNull();
  await press('我的贡献');
  expect(navigate).toHaveBeenCalledWith('contributions', 'mine:c');
});

test('someone who isn’t signed in asks for nothing', () => {
  const { log } = connectSandbox();
  render(<IOSPersonalPromotionScreen navigate={vi.fn()} />);
  expect(screen.getAllByText('暂未开放')).toHaveLength(4);
  expect(log).toEqual([]);
});

test('an opening is confirmed by a read', async () => {
  await show('zhou');
  await press('开通个人邀请');
  await screen.findByTestId('personal-referral-code');
  expect(screen.queryByText(PENDING)).toBeNull();
});

// Both cases end with no referral on the server and an app that can't know it. A later read that
// finds nothing doesn't settle the matter, so the notice stays, the button to open doesn't return,
// and one POST remains the total.
test.each(['lost', 'cut off'])('an opening that was %s is never offered again', async (how) => {
  const { faults, sent, world, account } = await show('zhou');
  if (how === 'lost') faults.once(OPEN, { lost: 'before' });
  else faults.hold(OPEN);
  await press('开通个人邀请');
  // The request must have gone out before the app leaves, or there would be nothing to cut off.
  await waitFor(() => expect(sent(OPEN)).toHaveLength(1));
  if (how === 'cut off') {
    // Removes any referral the held request may have made. This has to come before the return,
    // since a read that found one would confirm the opening.
    world.referrals.delete(account.id);
    await leaveAndReturn();
  }
  await press('查询开通结果');
  await screen.findByText('暂无成功注册的邀请记录');
  screen.getByText(PENDING);
  expect(screen.queryByText('开通个人邀请')).toBeNull();
  expect(sent(OPEN)).toHaveLength(1);
});

test.each([401, 403, 500])('a %i for the invited users hides all until it’s tried again', async (refuse) => {
  const expired = watchSessionExpiry();
  const sandbox = connectSandbox();
  // Set before rendering, because the invited users are read as soon as the screen opens. The
  // referral itself loads without trouble, but its code must stay hidden while the other read has
  // failed.
  sandbox.faults.once(INVITED, { refuse });
  await show('chen', sandbox);
  await screen.findByText('重试个人邀请');
  expect(screen.queryByTestId('personal-referral-code')).toBeNull();
  // Only the 401 counts as an expired session; 403 and 500 leave the user signed in.
  expect(expired).toHaveBeenCalledTimes(refuse === 401 ? 1 : 0);
  await press('重试个人邀请');
  await screen.findByText('暂无成功注册的邀请记录');
});

test('copying and sharing pass on only what the server still confirms', async () => {
  setOpenPaths('all');
  const { copyValue } = installPosterModule();
  const { account } = await show();
  await press('复制邀请链接');
  await screen.findByText('邀请链接已复制。');
  const url = screen.getByTestId('personal-referral-url').textContent;
  expect(copyValue).toHaveBeenCalledWith(expect.any(String), url, 'link');
  willShare('dismissed');
  await press('分享邀请链接');
  await screen.findByText('已取消分享，未记录新的邀请。');
  expect(sharedContents).toMatchObject([{ url }]);

  // The profile on the server now differs from the one on the screen. Copying checks again first,
  // so it fails, the copier isn't called a second time, and the user is asked to reload.
  account.nickname = '改了名';
  await press('复制邀请码');
  await screen.findByText('复制未完成，请稍后重试');
  screen.getByText('重试个人邀请');
  expect(copyValue).toHaveBeenCalledOnce();
});

// Three posters are drawn and each ends differently: the first is replaced by the second, the
// second goes when the app is left, and the third goes with the unmount.
test('each poster is released once: when it’s replaced, in the background, and with the screen', async () => {
  setOpenPaths('all');
  const { render: draw, save, release } = installPosterModule();
  const { unmount } = await show();
  await press('生成邀请海报');
  save.mockResolvedValue({ status: 'denied' });
  await press('保存海报到相册');
  await screen.findByText('未获得保存权限，海报未保存。');
  await press('生成邀请海报');
  await waitFor(() => expect(release).toHaveBeenCalledOnce());
  // `inactive` by itself must keep the poster; leaving the app fully is what removes it.
  await act(async () => setAppState('inactive'));
  screen.getByTestId('personal-referral-poster');
  await leaveAndReturn();
  expect(screen.queryByTestId('personal-referral-poster')).toBeNull();
  await press('生成邀请海报');
  await screen.findByTestId('personal-referral-poster');
  unmount();
  // Wraps the id of each drawn poster as an argument list, to match the calls of `release`.
  // Equality then means no poster was missed or released twice, and that they went in the order of
  // drawing.
  const drawn = await Promise.all(draw.mock.results.map(async ({ value }) => [(await value).id]));
  expect(release.mock.calls).toEqual(drawn);
});

test('a refusal of access takes the poster away', async () => {
  setOpenPaths('all');
  const { share, release } = installPosterModule();
  const { faults } = await show();
  await press('生成邀请海报');
  await screen.findByTestId('personal-referral-poster');
  // Refuses the lookup that precedes sharing, so the poster must be released and the share sheet
  // never reached.
  faults.once('GET /referrals/{code}', { refuse: 403 });
  await press('分享邀请海报');
  await screen.findByText('当前账号不能执行此操作，请确认账号或联系管理员');
  expect(release).toHaveBeenCalledOnce();
  expect(share).not.toHaveBeenCalled();
});
