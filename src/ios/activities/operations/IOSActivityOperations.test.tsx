import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import type { Fault } from '../../../../sandbox/faults';
import { answer, fill, isEnabled, press } from '../../../core/testing/hands';
import { watchSessionExpiry } from '../../../core/testing/watchSessionExpiry';
import { files } from '../../../platform/files.node';
import { runningCameras } from '../../../platform/qrCamera.node';
import { sharedContents, willShare } from '../../../platform/shareSheet.node';
import { IOSRouteContext } from '../../../ui/ios/routeContext';
import { organiser } from '../../testing/organiser';
import { IOSActivityOperations } from './IOSActivityOperations';

type Scene = Awaited<ReturnType<typeof organiser>>;

const DONE = '活动状态已核对；没有发起付款、退款或结算';
const EXPORT = '导出报名与签到CSV';
const MANAGE = 'GET /activities/{id}/manage';
const ACCESS = 'GET /account/access-context';

async function open(prepare?: (scene: Scene) => unknown) {
  const scene = await organiser();
  prepare?.(scene);
  const onExit = vi.fn();
  const drawn = (focused: boolean) => (
    <IOSRouteContext value={{ native: false, focused, setTitle() {}, setUnsaved() {} }}>
      <IOSActivityOperations {...scene.props} onExit={onExit} />
    </IOSRouteContext>
  );
  const { rerender } = render(drawn(true));
  await screen.findByText(/共 1 条报名，已读取 1 条/);
  await waitFor(() => expect(isEnabled('扫码签到')).toBe(true));
  fill('活动操作原因', ' 大厅检修 ');
  return { ...scene, onExit, refocus: () => [false, true].forEach((focused) => rerender(drawn(focused))) };
}

function haveEnded({ activity, ticket }: Scene): void {
  const at = (hour: number) => `2020-01-01T0${hour}:00:00.000Z`;
  Object.assign(activity, { registrationEndsAt: at(1), startsAt: at(2), endsAt: at(3) });
  Object.assign(ticket, { status: 'checked_in', checkedInAt: at(2) });
}

test.each([
  ['下架活动', /^已发布 · 已下架/, /^已报名 · /],
  ['保存时间地点并通知', /^已延期 · 已上架/, /^已报名 · /],
  ['取消免费活动', /^已取消 · 已上架/, /^已取消 · 未签到/],
  ['确认履约完成', /^已完成 · 已上架/, /^已参加 · 签到时间/],
])('%s is proved by reading again', async (title, state, registration) => {
  const { sent } = await open(title === '确认履约完成' ? haveEnded : undefined);
  await press(title);
  await screen.findByText(DONE);
  screen.getByText(state);
  await screen.findByText(registration);
  expect(sent('POST')).toHaveLength(1);
});

test.each<[string, (scene: Scene) => unknown]>([
  ['请填写 1 至 1000 字的操作原因或通知说明', () => fill('活动操作原因', ' ')],
  ['地点说明最多500字', () => fill('新的活动地点', '远'.repeat(501))],
  ['活动状态已变化，请刷新后重新确认', ({ activity }) => (activity.updatedAt = '2020-01-01T00:00:00.000Z')],
  ['此活动涉及付费或退款，当前非资金流程不允许取消', ({ ticket }) => (ticket.status = 'refunding')],
  [
    '活动管理权限或账号已变化，未执行写入',
    ({ faults }) => faults.once(ACCESS, { change: 'currentCommunity.capabilities', to: [] }),
  ],
])('nothing is cancelled: %s', async (sentence, trouble) => {
  const scene = await open();
  trouble(scene);
  await press('取消免费活动');
  await screen.findByText(sentence);
  expect(scene.sent('POST')).toHaveLength(0);
  expect(isEnabled('取消免费活动')).toBe(true);
});

const UNLIST = 'POST /activities/{id}/unlist';
const REGISTRATIONS = 'GET /activities/{id}/registrations';

test.each<[string, string, string, Fault[]]>([
  ['下架活动', '重新上架', UNLIST, [{ lost: 'after' }]],
  ['下架活动', '重新上架', UNLIST, [{ change: 'isListed', to: true }]],
  ['取消免费活动', '扫码签到', REGISTRATIONS, [{ late: 0 }, { change: '0.status', to: 'confirmed' }]],
])(
  '%s: everything is off until the activity has been read again (%#)',
  async (title, next, route, troubles) => {
    const { faults, sent, refocus } = await open();
    troubles.forEach((fault) => faults.once(route, fault));
    await press(title);
    await screen.findByText('操作结果尚未确认，请刷新原活动核对，不要重复提交');
    expect(['下架活动', '扫码签到', EXPORT].filter(isEnabled)).toEqual([]);
    refocus();
    await waitFor(() => expect(isEnabled(next)).toBe(true));
    expect(sent('POST')).toHaveLength(1);
  },
);

test('a scan whose outcome is unknown says so and turns everything off until a reading succeeds', async () => {
  const { faults, ticket, refocus } = await open();
  faults.once('POST /activity-registrations/{id}/checkin', { lost: 'after' });
  await press('扫码签到');
  await press('开启相机扫码');
  const [camera] = runningCameras;
  await act(async () => camera!.onCode(`ztv-ticket:v1:${ticket.id}:${ticket.checkinCode}`));
  await press('确认此票券签到');
  await screen.findByText('签到结果尚未确认，请返回查询原报名记录，不要重复核销。');
  await press('返回报名列表与手工码');
  screen.getByText('签到结果尚未确认，请查询原报名记录，不要重复核销');
  faults.once(MANAGE, { refuse: 500 });
  refocus();
  await screen.findByText('服务暂时不可用，请稍后再试');
  expect(['下架活动', '扫码签到', EXPORT].filter(isEnabled)).toEqual([]);
  refocus();
  await waitFor(() => expect(isEnabled('扫码签到')).toBe(true));
});

test('a new place outlasts a look at another tab, and is sent with its reason, which goes then', async () => {
  const { activity, sent, refocus } = await open();
  fill('新的活动地点', '河边的亭子');
  refocus();
  await waitFor(() => expect(sent(MANAGE)).toHaveLength(2));
  await press('保存时间地点并通知');
  await screen.findByText(DONE);
  expect(activity.location).toBe('河边的亭子');
  expect(screen.getByLabelText('活动操作原因')).toHaveProperty('value', '');
});

async function start(time: string): Promise<void> {
  await press(screen.getAllByTestId('ios-datetime-open')[0]!);
  fireEvent.change(screen.getByTestId('ios-datetime-picker'), { target: { value: time } });
  await press('确定');
}

test('who moves only the time sends nobody back to an old place, also after a move of their own', async () => {
  const { activity, faults, refocus } = await open();
  Object.assign(activity, { endsAt: '2040-01-01T00:00:00.000Z' });
  refocus();
  await start('2039-01-01T10:00');
  fill('新的活动地点', ' 河边的亭子 ');
  faults.once('POST /activities/{id}/postpone', { lost: 'after' });
  await press('保存时间地点并通知');
  await screen.findByText('操作结果尚未确认，请刷新原活动核对，不要重复提交');
  activity.startsAt = activity.startsAt.replace('.000Z', '+00:00');
  refocus();
  await waitFor(() => expect(isEnabled('扫码签到')).toBe(true));
  Object.assign(activity, { location: '图书馆二楼', startsAt: '2039-02-01T10:00:00.000Z' });
  refocus();
  await screen.findByDisplayValue('图书馆二楼');
  screen.getByLabelText(/^新的开始时间，2039年02月01日/);
  await start('2039-03-01T10:00');
  await press('保存时间地点并通知');
  await screen.findByText(DONE);
  expect(activity).toMatchObject({ location: '图书馆二楼', startsAt: expect.stringMatching(/^2039-03-01/) });
});

test('a code checks in only its own registration, and typed input is not left without a question', async () => {
  const { ticket, sent, onExit, faults } = await open();
  const name = ticket.attendeeName;
  fill(`签到码 ${name}`, `ztv-ticket:v1:${'0'.repeat(36)}:${ticket.checkinCode}`);
  await press(`核销 ${name}`);
  screen.getByText('签到凭证与所选报名记录不匹配');
  await press('返回活动列表');
  await answer('继续编辑');
  expect(onExit).not.toHaveBeenCalled();

  fill(`签到码 ${name}`, ticket.checkinCode!);
  const release = faults.hold('GET /activities/{id}/registrations/page');
  await press(`核销 ${name}`);
  await screen.findByText('签到状态已核对，凭证不能重复核销');
  // The organiser stays among the guests while these are read again.
  screen.getByText(`核销 ${name}`);
  release();
  await screen.findByText(/^已签到 · 签到时间/);
  expect(sent('POST')).toHaveLength(1);
  await press('报名筛选：全部');
  screen.getByText('已读取记录中暂无符合条件的报名');
});

test('the exported file is gone after the sheet, or blocks further exports until it is', async () => {
  const { ticket } = await open();
  vi.spyOn(files, 'remove').mockRejectedValueOnce(new Error('busy'));
  willShare('dismissed');
  await press(EXPORT);
  await screen.findByText('已取消系统分享，未确认保存报名与签到文件。');
  expect(sharedContents[0]?.fileText).toContain(ticket.attendeePhone);
  expect(isEnabled(EXPORT)).toBe(false);
  await press('重试清理临时文件');
  willShare('shared');
  await press(EXPORT);
  await screen.findByText('已将报名与签到文件交给系统分享，请在接收位置确认。');
  expect(await files.list(files.cacheDirectory()!)).toEqual([]);
});

test.each([
  [0, '当前账号未获得数据导出权限'],
  [1, '数据导出权限已变化'],
  [2, '数据导出权限已变化'],
])('a right to export that is gone after %i checks shares nothing', async (passed, sentence) => {
  const { faults } = await open();
  for (let check = 0; check < passed; check++) faults.once(ACCESS, { late: 0 });
  faults.once(ACCESS, { change: 'currentCommunity.capabilities', to: ['activity.manage'] });
  await press(EXPORT);
  await screen.findByText(sentence);
  expect(sharedContents).toEqual([]);
  expect(await files.list(files.cacheDirectory()!)).toEqual([]);
});

test('an export with an expired session leads to sign-in', async () => {
  const expired = watchSessionExpiry();
  const { faults } = await open();
  faults.once('GET /activities/{id}/registrations/export', { refuse: 401 });
  await press(EXPORT);
  await waitFor(() => expect(expired).toHaveBeenCalledOnce());
});
