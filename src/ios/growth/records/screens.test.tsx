/*
 * Drives the three record screens against a sandbox server, from typed input to what was sent and
 * what the server's world holds afterwards. `signedIn` builds the sandbox and the props for each
 * test, and `faults` bends single requests. The tests lean on order: a fault is set just before
 * the press whose request it should hit, and a wait for an enabled button or a text comes before
 * the next step, so that earlier reads have settled.
 */
import { render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { answer, fill, isEnabled, press } from '../../../core/testing/hands';
import { drawLowRows } from '../../../core/testing/lowRows';
import { connectSandbox } from '../../../core/testing/sandbox';
import { sharedContents, willShare } from '../../../platform/shareSheet.node';
import { setOpenPaths } from '../../../platform/shutPaths';
import { IOSRouteContext } from '../../../ui/ios/routeContext';
import { IOSCommunityRecordsScreen } from './IOSCommunityRecordsScreen';
import { IOSPersonalHistoryScreen } from './IOSPersonalHistoryScreen';
import { IOSRedemptionInventory } from './IOSRedemptionInventory';

drawLowRows();

/**
 * The capabilities go into the `access` prop and nowhere else, so a test can take a right away
 * from the screen without changing the sandbox account.
 */
async function signedIn(nickname = '林小满', capabilities = ['community.view', 'growth.manage']) {
  const sandbox = connectSandbox();
  const account = sandbox.world.accounts.named(nickname);
  const { id: communityId, name } = sandbox.world.communities.reading;
  const currentCommunity = {
    communityId,
    name,
    membershipRole: 'owner',
    status: 'active',
    capabilities,
  } as const;
  const access = { userId: account.id, contextVersion: '1', currentCommunity, communities: [] };
  const token = await sandbox.signIn(account);
  return {
    ...sandbox,
    props: { token, accountId: account.id, access, contextVersion: '1', navigate: vi.fn() },
  };
}

const enabled = (name: string) => waitFor(() => expect(isEnabled(name)).toBe(true));
/**
 * `place` counts from 0. `findAllByText` waits for the first match only, so the wanted one has to
 * appear together with it.
 */
const pressNth = async (name: string, place: number) => press((await screen.findAllByText(name))[place]!);

test('a wrong code keeps its input; an answered binding stays pending over a restart until it is read back', async () => {
  const { props, world, faults, sent } = await signedIn();
  const page = <IOSPersonalHistoryScreen screen="growth" {...props} />;
  const first = render(page);
  await enabled('预览并核对');
  fill('推广码', 'short');
  await press('预览并核对');
  await screen.findByText('操作信息暂时无法确认，请检查后重试');
  screen.getByDisplayValue('short');
  fill('推广码', world.growth.promoters[0]!.inviteCode);
  await press('预览并核对');
  // Set after the preview, so that it hits the read that follows the submission. The server has
  // accepted the binding, but the screen can't confirm it and must keep it pending.
  faults.once('GET /growth/me/bindings', { refuse: 403 });
  await press('确认提交');
  await screen.findByText('原提交尚待核对，不会再次提交。');
  // Unmounting and rendering anew stands in for a restart: whatever the component held in memory
  // is gone, so the pending operation must have been stored elsewhere.
  first.unmount();

  render(page);
  await press('查询原提交记录');
  await screen.findByText('操作结果已通过当前账号记录核对。');
  await screen.findByText('城南读书会');
  expect(screen.getByLabelText('推广码')).toHaveProperty('value', '');
  // Counted over both mounts: asking for the original result must read and not submit again.
  expect(sent('POST')).toHaveLength(1);
});

// Losing focus is played by a new context value on the same mounted screen, so this covers a reset
// on blur or focus, not a restart.
test('a typed contribution is still there after a look at another tab', async () => {
  const { props } = await signedIn();
  const drawn = (focused: boolean) => (
    <IOSRouteContext value={{ native: false, focused, setTitle() {}, setUnsaved() {} }}>
      <IOSCommunityRecordsScreen screen="contributions" {...props} />
    </IOSRouteContext>
  );
  const { rerender } = render(drawn(true));
  // The form has to be ready before it's filled, or a late first load could interfere with the
  // typed text.
  await enabled('预览并核对');
  fill('贡献说明', '整理了第四章的年表');
  rerender(drawn(false));
  rerender(drawn(true));
  await enabled('预览并核对');
  screen.getByDisplayValue('整理了第四章的年表');
});

test('where codes are only previewed, one that needs payment leads to its target', async () => {
  const { props, world, faults } = await signedIn('暗房老徐');
  const { codes, targetId, targetTitle } = world.redemptions.batches.find(({ kind }) => kind === 'course')!;
  render(<IOSPersonalHistoryScreen screen="redemption" previewOnly {...props} />);
  await screen.findByText('暂无本人兑换历史记录');
  await enabled('预览并核对');
  fill('兑换码', codes[0]!.code);
  // One preview comes back with an altered discount and is refused. The fault is then used up, so
  // the same press repeated gets the true reply and leads on to the target.
  faults.once('GET /redemptions/preview', { change: 'discountBps', to: 10_000 });
  await press('预览并核对');
  await screen.findByText('操作信息暂时无法确认，请检查后重试');
  await press('预览并核对');
  await press('查看目标课程');
  screen.getByText(
    `${targetTitle}：该兑换码仍需补款。当前未创建订单或兑换权益，请前往目标详情核对支付条件。`,
  );
  expect(props.navigate).toHaveBeenCalledWith('courseDetail', targetId);
  // Typing another code must drop the link that belonged to the earlier preview.
  fill('兑换码', world.redemptions.batches.find(({ kind }) => kind === 'community')!.codes[0]!.code);
  expect(screen.queryByText('查看目标课程')).toBeNull();
  await press('预览并核对');
  await screen.findByText('确认提交');
  // This code previews without further payment, so `previewOnly` is what keeps the submission
  // disabled.
  expect(isEnabled('确认提交')).toBe(false);
  expect(screen.queryByText('当前社群兑换码管理')).toBeNull();
});

test('another agreement takes the consent to the first one back', async () => {
  const { props, world } = await signedIn('暗房老徐');
  const { reading } = world.communities;
  reading.joinAgreement = '按时读完。';
  render(<IOSPersonalHistoryScreen screen="redemption" {...props} />);
  await enabled('预览并核对');
  fill('兑换码', world.redemptions.batches.find(({ kind }) => kind === 'community')!.codes[0]!.code);
  await press('预览并核对');
  await press('阅读后同意协议');
  // The agreement changes on the server between two previews of the same code. Consent was given
  // to the old text, so the second preview has to show the new one and ask again.
  reading.joinAgreement = '按时读完，并写书评。';
  await press('取消确认，继续编辑');
  await press('预览并核对');
  await screen.findByText('按时读完，并写书评。');
  screen.getByText('阅读后同意协议');
});

// `setOpenPaths` isn't called here, so the form runs with the default paths. The draft has to
// survive the unmount, and the choice of courses must not be requested at any point.
test('as shipped, the form for codes keeps a draft and neither previews nor reads its choices', async () => {
  const { props, sent } = await signedIn();
  const first = render(<IOSRedemptionInventory {...props} />);
  await press('课程');
  screen.getByText('可选内容还没加载完成，请稍候或重试。');
  expect(isEnabled('核对生成信息')).toBe(false);
  await screen.findAllByText('查看此批次状态');
  await press('保存草稿');
  await screen.findByText('草稿已保存');
  first.unmount();
  render(<IOSRedemptionInventory {...props} />);
  await screen.findByText('已选 · 课程');
  expect(sent('GET /communities/{id}/courses')).toEqual([]);
});

test('the chosen code is the one that is disabled, whatever was previewed or disabled before', async () => {
  setOpenPaths('all');
  const { props, world } = await signedIn();
  // The index in the world's list is used as the position on the screen, so this relies on batches
  // being shown in the server's order.
  const place = world.redemptions.batches.findIndex(({ kind }) => kind === 'community');
  const { codes } = world.redemptions.batches[place]!;
  render(<IOSRedemptionInventory {...props} />);
  await pressNth('查看此批次状态', place);
  await pressNth('管理此兑换码', 0);
  await press('核对停用信息');
  // A cancelled preview of the first code comes before the others are disabled. If it lingered,
  // the wrong code would be sent, and the statuses checked below would show it.
  await press('取消确认');
  for (const chosen of [1, 2]) {
    await pressNth('管理此兑换码', chosen);
    await press('核对停用信息');
    await press('确认停用兑换码');
    await screen.findByText('所选兑换码已停用。');
    // After the first round one code reads as disabled, after the second two. Waiting for that
    // count makes sure the list has caught up before the next choice.
    await waitFor(() => expect(screen.getAllByText('已停用')).toHaveLength(chosen));
  }
  expect(codes.map(({ status }) => status)).toEqual(['active', 'disabled', 'disabled']);

  // The third code is still chosen and has just been disabled, so sharing must be refused before
  // the share sheet opens.
  await press('分发所选兑换码');
  await answer('核对并分享');
  await screen.findByText('暂时无法确认分享条件，请检查权限、有效期与兑换码状态。');
  await pressNth('管理此兑换码', 0);
  willShare('dismissed');
  await press('分发所选兑换码');
  await answer('核对并分享');
  await screen.findByText('已取消分享，兑换码状态未变。');
  // One entry proves both halves: the disabled code never reached the share sheet, while the
  // active one did, although the sheet was then dismissed.
  expect(sharedContents).toEqual([{ message: `城南读书会\n${codes[0]!.code}\n请勿公开传播兑换码。` }]);
});

test("a query under another code settles the pending one, and doesn't call the chosen one disabled", async () => {
  setOpenPaths('all');
  const { props, world, faults } = await signedIn();
  const place = world.redemptions.batches.findIndex(({ kind }) => kind === 'community');
  const { codes } = world.redemptions.batches[place]!;
  render(<IOSRedemptionInventory {...props} />);
  await pressNth('查看此批次状态', place);
  await pressNth('管理此兑换码', 0);
  await press('核对停用信息');
  // The answer is lost after the server has acted: the code is already disabled, but the screen
  // knows only that the result is open.
  faults.once('POST /communities/{id}/redemption-codes/codes/{codeId}/disable-operations', { lost: 'after' });
  await press('确认停用兑换码');
  await enabled('查询停用结果');
  // With another code chosen, the query must still ask about the code that was submitted, and its
  // outcome must not be credited to the present choice.
  await pressNth('管理此兑换码', 1);
  await press('查询停用结果');
  await screen.findByText('之前提交的另一个兑换码已停用；所选兑换码未作更改。');
  expect(codes.map(({ status }) => status)).toEqual(['disabled', 'active', 'active']);
});

// The input passes the check and reaches the confirmation step, so the disabled button and the
// empty list of POST requests are due to `activationPreviewOnly` and not to a malformed code.
test('where creation codes are only checked, a well-formed one is never sent', async () => {
  const { props, sent } = await signedIn();
  render(<IOSCommunityRecordsScreen screen="creationCodes" activationPreviewOnly {...props} />);
  screen.getByText(/^本页仅核对输入格式/);
  screen.getByText('当前仅可核对创建码输入和查询本人记录，暂未开放提交激活。');
  await enabled('预览并核对');
  fill('创建码', 'ABCDEFGH12345678');
  fill('新社群名称', '河边写生会');
  await press('预览并核对');
  await enabled('取消确认，继续编辑');
  expect(isEnabled('确认提交')).toBe(false);
  expect(sent('POST')).toEqual([]);
});

// Without `growth.manage`, a single foreign record fails the whole page. Dropping just that record
// would hide that the reply went beyond what the viewer may see.
test("a page with another member's contribution shows no row to someone who doesn't manage growth", async () => {
  const { props } = await signedIn('林小满', ['community.view']);
  render(<IOSCommunityRecordsScreen screen="contributions" {...props} />);
  await screen.findByText('贡献记录读取失败：暂时无法加载，请稍后刷新重试');
  expect(screen.queryByText('本人贡献')).toBeNull();
});

// Each row changes one prop on top of empty capabilities, and `{}` tests those alone. The account
// `other` no longer matches the user in `access`, which is treated as a sync still under way. The
// changes reach the first screen only; the inventory gets the plain props and must stay silent on
// its empty capabilities.
test.each([
  [{ token: '' }, '请登录后查看本人记录。'],
  [{ screen: 'creationCodes', accountId: 'other' }, '正在同步当前账号权限，请稍后重试。'],
  [{ access: null }, '正在同步社群权限，请稍后重试。'],
  [{}, '当前社群未授予记录读取权限。'],
  [{ personalOnly: true }, /^本人贡献历史暂未开放/],
] as const)('with %o the records are withheld and nothing is asked', async (changed, notice) => {
  const { props, log } = await signedIn('林小满', []);
  render(
    <>
      <IOSCommunityRecordsScreen screen="contributions" {...props} {...changed} />
      <IOSRedemptionInventory {...props} />
    </>,
  );
  await screen.findByText(notice);
  expect(log).toEqual([]);
});
