import { act, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { useLease } from '../../core/currentness/useLease';
import { answer, isEnabled, leaveAndReturn, press } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { unguardedRequest } from '../../core/testing/unguardedRequest';
import { connectWechat } from '../../core/testing/wechat';
import { useController } from '../../core/useController';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { CourseDetailScreen } from '../detail/CourseDetailScreen';
import type { AcquisitionProps } from './acquisitionProps';
import { AndroidFreeCourseClaim } from './AndroidFreeCourseClaim';
import { openCourseDiamondPurchase } from './diamond/openCourseDiamondPurchase';
import { CourseDiamondPanelView } from './diamond/panel/CourseDiamondPanelView';
import { createCourseDiamondPanel } from './diamond/panel/createCourseDiamondPanel';

const ACQUIRE = 'POST /courses/{id}/acquire';
const DEBIT = 'POST /courses/{id}/diamond-purchase';

async function visit(title: string) {
  setSecureStore(createMemoryStore());
  const sandbox = connectSandbox();
  const props = {
    accountId: sandbox.world.accounts.lin.id,
    token: await sandbox.signIn(),
    course: { ...sandbox.world.courses.titled(title) },
    onGranted: vi.fn(async () => {}),
    onRecharge: vi.fn(),
    onOrders: vi.fn(),
  };
  return { ...sandbox, props };
}

/** The diamond panel as it would work if the guard let its requests leave. */
function UnguardedDiamonds(props: AcquisitionProps) {
  const { isCurrent } = useLease([]);
  const buyer = { ...props, isCurrent };
  const [, panel] = useController(() => {
    const client = openCourseDiamondPurchase(buyer, { request: unguardedRequest, resolutionEnabled: true });
    return createCourseDiamondPanel({ ...buyer, courseId: props.course.id, client, recoveryOnly: false });
  }, [isCurrent]);
  return <CourseDiamondPanelView panel={panel} onRecharge={props.onRecharge} />;
}

test('a stranger to the community is told to join it first, and claims the course after that', async () => {
  const { props, world } = await visit('窗外的八种鸟');
  render(<AndroidFreeCourseClaim {...props} />);
  await press('免费领取课程');
  await screen.findByText('未获得课程领取资格，请先加入社群或联系管理员。');
  expect(props.onGranted).not.toHaveBeenCalled();

  const { members } = world.communities.byId(props.course.communityId)!;
  members.push({ accountId: props.accountId, role: 'member', capabilities: [] });
  await leaveAndReturn();
  await press('免费领取课程');
  await screen.findByText('免费课程领取成功，可选择课节开始学习。');
});

test('a claim that came too soon after others is refused, and made by the next press', async () => {
  const { props, faults } = await visit('薄荷一课');
  render(<AndroidFreeCourseClaim {...props} />);
  faults.once(ACQUIRE, { refuse: 429 });
  await press('免费领取课程');
  await screen.findByText('操作太频繁，请稍等片刻再试');
  await press('查询领取结果');
  await screen.findByText('免费课程领取成功，可选择课节开始学习。');
});

test('who claims a free course on its page is told so, also when the page can’t be read again', async () => {
  const { props, faults, sent } = await visit('薄荷一课');
  render(
    <CourseDetailScreen
      {...props}
      courseId={props.course.id}
      navigate={vi.fn()}
      renderAcquisition={(course, onGranted) => (
        <AndroidFreeCourseClaim {...props} {...{ course, onGranted }} />
      )}
      renderOwnReview={() => null}
    />,
  );
  const reply = faults.hold(ACQUIRE);
  await press('免费领取课程');
  await vi.waitFor(() => expect(sent(ACQUIRE)).toHaveLength(1));
  faults.once('GET /courses/{id}', { refuse: 400 });
  reply();
  await screen.findByText('免费课程领取成功，可选择课节开始学习。');
  screen.getByText('重新加载');
  await press('查询领取结果');
  await screen.findByText(/^你当前已拥有该课程/);
  expect(screen.queryByText('重新加载')).toBeNull();
});

test('without WeChat, diamonds are the only way, and their quote is refused unsent', async () => {
  const { props, sent } = await visit('第一卷胶片');
  render(<AndroidFreeCourseClaim {...props} />);
  await press('获取课程钻石报价');
  await screen.findByText('暂时无法确认结果，请查询原记录；不会自动重新扣钻。');
  expect(sent('POST')).toEqual([]);
});

test('a price that changes before the press is never paid, and leaving the app ends the choice', async () => {
  const { props, world } = await visit('第一卷胶片');
  connectWechat();
  render(<AndroidFreeCourseClaim {...props} />);
  await press('微信购买');
  await screen.findByText('继续将创建待付款订单，不会立即扣款。');
  world.courses.titled('第一卷胶片').priceMinor = 7900;
  await press('查看付款信息');
  await screen.findByText('暂时无法核对课程或原订单，请重试，不要重复付款。');
  await leaveAndReturn();
  await press('核对原微信订单');
  await press('恢复原课程订单');
  await screen.findByText('原记录尚未确认，请稍后恢复，不要重新付款。');
  expect([world.payments.sales, world.cashier.openings]).toEqual([[], []]);
});

test('a diamond debit whose reply was lost is found from the course page', async () => {
  const { props, faults, sent } = await visit('第一卷胶片');
  const panel = render(<UnguardedDiamonds {...props} />);
  await press('获取课程钻石报价');
  await screen.findByText('服务端价格 ¥69.00 · 有效期以课程权益为准');
  faults.once(DEBIT, { lost: 'after' });
  await press('确认钻石支付');
  await answer('确认支付');
  await screen.findByText('支付结果尚未确认，原记录已保留，请查询原支付结果，不要重复支付。');
  panel.unmount();

  render(<AndroidFreeCourseClaim {...props} />);
  await press('核对原钻石支付');
  await press('查询原支付结果');
  await screen.findByText('服务器已确认支付，课程权益已可用。');
  screen.getByText('原支付 6900 钻 · 已退回 0 钻');
  expect(props.onGranted).toHaveBeenCalledOnce();
  expect(sent(DEBIT)).toHaveLength(1);
});

test('a yes after the app was away pays nothing, and a lost debit is closed before the next quote', async () => {
  const { props, faults, sent } = await visit('第一卷胶片');
  render(<UnguardedDiamonds {...props} />);
  await press('获取课程钻石报价');
  await press('确认钻石支付');
  await leaveAndReturn();
  await answer('确认支付');
  await press('获取课程钻石报价');
  await press('确认钻石支付');
  expect(sent(DEBIT)).toEqual([]);

  faults.once(DEBIT, { lost: 'before' });
  await answer('确认支付');
  await press('核对并处理原请求');
  await answer('确认处理');
  await screen.findByText(/^处理编号：/);
  expect(isEnabled('获取课程钻石报价')).toBe(true);
});

test('a learner who is short of diamonds is led to their account, and the quote goes when it expires', async () => {
  const { props } = await visit('把页面做快');
  render(<UnguardedDiamonds {...props} />);
  await press('获取课程钻石报价');
  await press('前往钻石账户');
  expect([isEnabled('确认钻石支付'), props.onRecharge.mock.calls.length]).toEqual([false, 1]);

  await press('取消本次报价');
  screen.getByText('本次报价已取消，未发起支付。');
  vi.useFakeTimers({ shouldAdvanceTime: true });
  try {
    await press('获取课程钻石报价');
    await screen.findByText('本次支付 14900 钻');
    await act(() => vi.advanceTimersByTimeAsync(5 * 60_000 + 500));
    screen.getByText('课程报价已过期，请重新获取并确认。');
    expect(screen.queryByText('确认钻石支付')).toBeNull();
  } finally {
    vi.useRealTimers();
  }
});
