import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { decideCourseRefund } from '../../../../sandbox/world/courseRefunds';
import { answer, isEnabled, leaveAndReturn, press } from '../../../core/testing/hands';
import { AndroidNavigationContext } from '../../../navigation/navigationContext';
import type { AndroidNavigationState, PendingChangeRegistration } from '../../../navigation/navigationState';
import { setAppState } from '../../../platform/appLifecycle.node';
import { setOpenPaths } from '../../../platform/shutPaths';
import { CourseDetailScreen } from '../../detail/CourseDetailScreen';
import { courseDiamondJournal } from '../../purchase/diamond/courseDiamondJournal';
import { GET_REQUESTS, POST_REQUEST, refundScene } from '../../testing/refundScene';
import { AndroidCourseRefund } from '../AndroidCourseRefund';
import { CourseDiamondRefundPanel } from './CourseDiamondRefundPanel';

const WAITING = '原退钻申请待审核，尚未确认退钻执行。';
const UNCONFIRMED = '课程退钻信息暂未确认；请保留原申请并稍后查询，不要重复提交。';

const shows = (text: string | RegExp) => screen.findByText(text);

function fill(diamonds: string, reason = ' 买错了 ') {
  fireEvent.change(screen.getByLabelText('申请退回钻数'), { target: { value: diamonds } });
  fireEvent.change(screen.getByLabelText('课程退钻原因'), { target: { value: reason } });
}

const typed = () =>
  ['申请退回钻数', '课程退钻原因'].map((label) => screen.getByLabelText<HTMLInputElement>(label).value);

async function submit(diamonds: string) {
  fill(diamonds);
  await press('申请课程退钻');
  await answer('提交申请');
}

type Scene = Awaited<ReturnType<typeof refundScene>>;

/** What the refund form has told the shell. */
let unsent: PendingChangeRegistration | undefined;
const navigation = {
  register(edits: PendingChangeRegistration) {
    unsent = edits;
    return () => void (unsent = undefined);
  },
} as Partial<AndroidNavigationState> as AndroidNavigationState;

async function openPurchase({ scope }: Scene) {
  render(
    <AndroidNavigationContext value={navigation}>
      <CourseDetailScreen
        {...scope}
        navigate={() => {}}
        renderAcquisition={(_, onGranted) => <AndroidCourseRefund {...scope} onGranted={onGranted} />}
        renderOwnReview={() => null}
      />
    </AndroidNavigationContext>,
  );
  await press(/^查看购买 · \d{4}\/\d+\/\d+ · 5900钻$/);
}

async function openForm() {
  const scene = await refundScene();
  await openPurchase(scene);
  await press('申请这笔购买退钻');
  await shows('本次原购买剩余可核对钻数：4620钻');
  return scene;
}

test('an executed refund reloads the course page once, and the rest can be asked for', async () => {
  const { world, sent, faults } = await openForm();
  await submit('007');
  await shows(WAITING);
  expect(isEnabled('申请这笔购买退钻')).toBe(false);
  expect(sent(POST_REQUEST).map(({ body }) => body)).toEqual([
    { requestKey: expect.stringMatching(/^ios-course-refund-/), requestedDiamonds: 7, reason: '买错了' },
  ]);

  world.later.decide('course refund');
  faults.once('GET /me/diamonds', { refuse: 403 });
  await press('查询原退钻申请');
  await shows('已查到退钻执行结果，余额和课程权益尚未确认，请重新查询。');
  await press('查询原退钻申请');
  await shows('退钻已执行：7钻。余额和课程权益已重新查询。');
  await press('核对剩余可申请钻数');
  await shows('本次原购买剩余可核对钻数：4613钻');
  expect(sent('GET /courses/{id}')).toHaveLength(2);

  await submit('4613');
  await shows(WAITING);
  world.later.decide('course refund');
  await press('查询原退钻申请');
  await shows('退钻已执行：4613钻。余额和课程权益已重新查询。');
  expect(sent('GET /courses/{id}')).toHaveLength(3);
  expect(screen.queryByText(/^已学过/)).toBeNull();
});

test('an executed request of the history is found again after the reload that it causes', async () => {
  const scene = await refundScene();
  await openPurchase(scene);
  await press('查看申请 · 已执行 · 2000钻');
  await shows('退钻已执行：1280钻。余额和课程权益已重新查询。');
  await press('查看这笔原购买');
  await shows('所选原购买：5900钻，累计已退1280钻');
  expect(scene.sent('GET /courses/{id}')).toHaveLength(2);
});

test('wrong input and a no send nothing', async () => {
  const { sent } = await openForm();
  for (const [diamonds, reason] of [['1.5'], ['+1'], ['0'], ['4621'], ['1', '  ']]) {
    fill(diamonds!, reason);
    expect(isEnabled('申请课程退钻'), diamonds).toBe(false);
  }
  fill('1');
  await press('申请课程退钻');
  await answer('取消');
  expect(isEnabled('申请课程退钻')).toBe(true);

  await press('申请课程退钻');
  act(() => setAppState('background'));
  act(() => setAppState('active'));
  await answer('提交申请');
  await shows(/^查看购买/);
  expect(sent('POST')).toEqual([]);
});

test('what was typed is there again after a look at another app, until it was given up or sent', async () => {
  const { world } = await openForm();
  async function lookAway() {
    await leaveAndReturn();
    await press(/^查看购买/);
    await press('申请这笔购买退钻');
    await shows('本次原购买剩余可核对钻数：4620钻');
  }
  fill('50');
  expect(unsent?.dirty()).toBe(true);
  act(() => unsent?.discard());
  await lookAway();
  expect([...typed(), unsent?.dirty()]).toEqual(['', '', false]);

  fill('100');
  await lookAway();
  expect(typed()).toEqual(['100', ' 买错了 ']);
  await press('申请课程退钻');
  await answer('提交申请');
  await shows(WAITING);
  expect(unsent?.dirty()).toBe(false);
  world.later.decide('course refund');
  await press('查询原退钻申请');
  await press('核对剩余可申请钻数');
  await shows('本次原购买剩余可核对钻数：4520钻');
  expect(typed()).toEqual(['', '']);
});

test('a request that was lost is sent again as it was', async () => {
  const { faults, sent } = await openForm();
  faults.once(POST_REQUEST, { lost: 'before' });
  await submit('100');
  await shows('暂未查到原退钻申请，记录已保留；请稍后查询，不要重复提交。');
  expect(isEnabled('申请这笔购买退钻')).toBe(false);
  await press('重试原退钻申请');
  await answer('重试原申请');
  await shows(WAITING);
  const [first, second] = sent(POST_REQUEST);
  expect(second!.body).toEqual(first!.body);
});

test('when the lookup fails too, the failure of the request is the one that shows', async () => {
  const { faults } = await openForm();
  faults.once(POST_REQUEST, { refuse: 503 });
  faults.once(`${GET_REQUESTS}/operations/{key}`, { refuse: 500 });
  await submit('100');
  await shows('课程退钻服务暂不可用；已有申请会保留，请稍后查询。');
  screen.getByText('原申请：100钻');
});

test('what another phone did meanwhile stops the request before it is written down', async () => {
  const { world, sent, askFromAnotherPhone } = await openForm();
  decideCourseRefund(world, askFromAnotherPhone(4600), '同意', 4600);
  await submit('100');
  await shows(UNCONFIRMED);
  expect(screen.getByLabelText<HTMLInputElement>('申请退回钻数').value).toBe('100');

  askFromAnotherPhone(5);
  await submit('10');
  await shows('已有待处理的退钻申请，请先查看原申请。');
  screen.getByText('本人申请记录 · 第1页，共1页 · 待处理');
  expect(screen.queryByText(/^(原申请：|申请课程退钻)/)).toBeNull();
  expect(sent('POST')).toEqual([]);
});

test('a second request that fails before it is written down is not answered with the result of the first', async () => {
  const { world, faults, sent } = await openForm();
  await submit('100');
  await shows(WAITING);
  world.later.decide('course refund');
  await press('查询原退钻申请');
  await shows(/^退钻已执行：100钻/);
  await press('核对剩余可申请钻数');
  await shows('本次原购买剩余可核对钻数：4520钻');

  faults.once(`${GET_REQUESTS}/page`, { refuse: 500 });
  await submit('100');
  await shows(UNCONFIRMED);
  expect(screen.getByLabelText<HTMLInputElement>('课程退钻原因').value).toBe(' 买错了 ');
  expect(sent(POST_REQUEST)).toHaveLength(1);

  await press('申请课程退钻');
  await answer('提交申请');
  await shows(WAITING);
});

test('requests come in pages, and no new one is offered while they cannot be read', async () => {
  const scene = await refundScene();
  for (let count = 1; count <= 9; count++) {
    decideCourseRefund(scene.world, scene.askFromAnotherPhone(count), '不符合条件', null);
  }
  scene.faults.once(`${GET_REQUESTS}/page`, { refuse: 500 });
  await openPurchase(scene);
  await shows('申请记录暂时无法查询，请稍后重试；不会提交新申请。');
  expect(isEnabled('申请这笔购买退钻')).toBe(false);
  await press('刷新这笔购买的申请记录');
  await press('下一页申请记录');
  await press('查看申请 · 未获批准 · 5900钻');
  await shows('原退钻申请未获批准，可查看处理原因。');
  screen.getByText(/^处理原因：课程已学过半/);
});

test('without an adapter the panel is shut, and once opened it works from the phone’s own purchase', async () => {
  const { scope, purchase, log } = await refundScene();
  const { quoteId, courseId, diamondAmount } = purchase;
  const times = { createdAt: purchase.paidAt, expiresAt: '2099-01-01T00:00:00Z', validityDays: null };
  const quote = {
    quoteId,
    courseId,
    diamondAmount,
    title: '课',
    currency: 'CNY',
    priceMinor: 5900,
    ...times,
  } as const;
  purchase.operationKey = (await courseDiamondJournal(scope).begin(quote, () => true)).operationKey;
  const panel = () => <CourseDiamondRefundPanel {...scope} onExecuted={vi.fn()} />;

  const { rerender } = render(panel());
  await shows('课程退钻申请暂未开放，仍可重新查询课程权益。');
  act(() => setAppState('background'));
  setOpenPaths(['courseDiamondRefundRecoveryEnabled']);
  await act(async () => rerender(panel()));
  expect(log).toEqual([]);

  act(() => setAppState('active'));
  await shows('本次原购买剩余可核对钻数：4620钻');
  screen.getByText('课程退钻申请提交暂未开放；已保存的原申请可继续查询。');
  fill('100');
  expect(isEnabled('申请课程退钻')).toBe(false);

  setOpenPaths('all');
  rerender(panel());
  await waitFor(() => screen.getByLabelText('申请退回钻数'));
  await submit('100');
  await shows(WAITING);
});
