import { act, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { isEnabled, press } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { setAppState } from '../../platform/appLifecycle.node';
import { copiedTexts, setClipboardAllowed } from '../../platform/clipboard.node';
import { files } from '../../platform/files';
import { installNativeModule } from '../../platform/nativeModules.web';
import { savedFiles, willSave } from '../../platform/saveDialog.node';
import { sharedContents, willShare } from '../../platform/shareSheet.node';
import { webFrames } from '../../platform/webFrame.node';
import { AndroidPersonalPromotionScreen } from './AndroidPersonalPromotionScreen';

const IMAGE = 'iVBORw0KGgoA';

async function show(who: 'lin' | 'zhou' = 'lin') {
  const sandbox = connectSandbox();
  const account = sandbox.world.accounts[who];
  const token = await sandbox.signIn(account);
  render(<AndroidPersonalPromotionScreen accountId={account.id} token={token} navigate={vi.fn()} />);
  await screen.findByText(who === 'lin' ? '第 1 / 3 页' : '开通我的推广');
  return sandbox;
}

const link = () => screen.getByLabelText('个人邀请链接').textContent;
const postToApp = (data: string) => act(() => webFrames[0]!.props.onMessage({ data }));
function drawPoster(): void {
  const nonce = /nonce="(\w+)"/.exec(webFrames[0]!.props.html)?.[1];
  const code = screen.getByLabelText('个人推广码').textContent;
  postToApp(
    JSON.stringify({ channel: 'ztv-personal-referral-poster', nonce, url: link(), code, base64: IMAGE }),
  );
}

test('an opening counts only when the next overview has the same code', async () => {
  const { faults } = await show('zhou');
  faults.once('GET /growth/me/referral', { change: 'profile', to: null });
  await press('开通我的推广');
  await screen.findByText('开通结果尚未确认，请重新查询');
  await press('重试');
  await screen.findByText('暂无邀请注册记录');
  screen.getByText('累计成功注册人数：0');
});

test('the invited come in pages, and from the first again after a return to the app', async () => {
  await show();
  expect(isEnabled('上一页邀请')).toBe(false);
  await press('下一页');
  await screen.findByText('第 2 / 3 页');
  await press('下一页');
  await screen.findByText('第 3 / 3 页');
  expect(isEnabled('下一页邀请')).toBe(false);
  act(() => setAppState('background'));
  act(() => setAppState('active'));
  await screen.findByText('第 1 / 3 页');
});

test('a link is copied only while the profile is the one on show, and a refusal is told', async () => {
  const { world } = await show();
  await press('复制链接');
  await screen.findByText('已复制邀请链接');
  setClipboardAllowed(false);
  await press('复制码');
  await screen.findByText('复制未完成，请重试');
  setClipboardAllowed(true);
  world.accounts.lin.nickname = '小满';
  await press('复制码');
  await screen.findByText('推广资料已变化，请重新查询');
  expect(copiedTexts).toEqual([link()]);
});

test('a drawn poster is saved, also across the question for the permission', async () => {
  await show();
  expect(isEnabled('保存海报到相册')).toBe(false);
  drawPoster();
  willSave('cancel');
  await press('保存海报');
  await screen.findByText('相册保存未完成，请重试');
  willSave('save', { leavesApp: true });
  await press('保存海报');
  await screen.findByText('已保存海报到相册');
  expect(savedFiles.map(({ bytes }) => bytes.toString('base64'))).toEqual([IMAGE]);
  postToApp('{');
  expect(isEnabled('保存海报到相册')).toBe(false);
});

test('a shared poster stays while its sheet is open, and goes on the return to the app', async () => {
  await show();
  drawPoster();
  const staged = () => files.list(files.cacheDirectory()!);
  let close = () => {};
  willShare('unknown', { leavesApp: true, meanwhile: () => new Promise<void>((done) => (close = done)) });
  await press('分享海报');
  await waitFor(() => expect(sharedContents).toHaveLength(1));
  await act(async () => {});
  expect(await staged()).toHaveLength(1);
  await act(async () => close());
  await waitFor(async () => expect(await staged()).toEqual([]));
});

test('without the calls of the module only the link can be shared', async () => {
  installNativeModule('ZtvWechatAppPay', { copyReferralText: null });
  await show();
  drawPoster();
  screen.getByText('当前版本暂不支持一键复制，可长按链接复制');
  expect(['复制推广码', '保存海报到相册', '分享海报'].filter(isEnabled)).toEqual([]);
  willShare('dismissed');
  await press('分享链接');
  await screen.findByText('已取消分享');
  expect(sharedContents).toEqual([{ title: '林小满', message: `林小满\n${link()}` }]);
});
