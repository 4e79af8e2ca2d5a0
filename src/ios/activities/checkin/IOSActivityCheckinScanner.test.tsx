/*
 * Runs the scanner sheet with a simulated organiser, server and camera. openScanner renders the
 * sheet, starts the camera and returns a scan function that delivers the ticket's code as a frame.
 * The tests then spoil the ticket, the clock or a reply, and look both at the sentence shown and
 * at the requests sent.
 */
import { act, render, screen } from '@testing-library/react';
import { expect, onTestFinished, test, vi } from 'vitest';

import { leaveAndReturn, press } from '../../../core/testing/hands';
import { openedUrls } from '../../../platform/links.node';
import { runningCameras, setCameraAnswer } from '../../../platform/qrCamera.node';
import { organiser } from '../../testing/organiser';
import { IOSActivityCheckinScanner } from './IOSActivityCheckinScanner';

const CHECKIN = 'POST /activity-registrations/{id}/checkin';
const UNCONFIRMED = '签到结果尚未确认，请返回查询原报名记录，不要重复核销。';

async function openScanner() {
  const scene = await organiser();
  const host = { onClose: vi.fn(), onDispatch: vi.fn(), onConfirmed: vi.fn() };
  render(<IOSActivityCheckinScanner {...scene.props} {...host} />);
  await press('开启相机扫码');
  const credential = `ztv-ticket:v1:${scene.ticket.id}:${scene.ticket.checkinCode}`;
  // Takes hold of the camera before the code is delivered, so that the returned function can send
  // one more frame through the same callback after the scanner has dropped that camera.
  async function scan() {
    const [camera] = runningCameras;
    await act(async () => camera!.onCode(credential));
    return () => act(async () => camera!.onCode(credential));
  }
  return { ...scene, ...host, scan };
}
type Scene = Awaited<ReturnType<typeof openScanner>>;

test('a ticket that stays in front of the lens is verified once, and checked in only after a yes', async () => {
  const { scan, sent, ticket, onConfirmed } = await openScanner();
  const lateFrame = await scan();
  await screen.findByText('票种：入场');
  await lateFrame();
  expect(runningCameras.size).toBe(0);
  // A single read of the activity proves that the late frame started no second verification.
  expect(sent('GET /activities/{id}/manage')).toHaveLength(1);
  expect(sent(CHECKIN)).toHaveLength(0);
  await press('确认此票券签到');
  await vi.waitFor(() => expect(onConfirmed).toHaveBeenCalledOnce());
  expect(ticket.status).toBe('checked_in');
});

test.each<[string, (scene: Scene) => unknown]>([
  ['foreign', ({ ticket }) => (ticket.activityId = 'other')],
  ['used', ({ ticket }) => (ticket.status = 'checked_in')],
  ['forged', ({ ticket }) => (ticket.checkinCode = 'not that')],
  ['cancelled', ({ activity }) => (activity.status = 'cancelled')],
])('a %s ticket gets no preview', async (_, spoil) => {
  const scene = await openScanner();
  // The QR text was built in openScanner, so a code changed now no longer matches what the camera
  // delivers.
  spoil(scene);
  await scene.scan();
  await screen.findByText('票券或管理权限未确认，请核对当前活动后重新扫码。');
  expect(screen.queryByText('确认此票券签到')).toBeNull();
});

// Each change falls between the preview and the yes. The clock moves to at least the preview's
// expiresAt, which already counts as expired; the phone number has to show up in the fingerprint;
// the lost right is met when the ticket is verified again.
test.each<[string, (scene: Scene) => unknown]>([
  ['90 seconds', () => vi.setSystemTime(Date.now() + 90_000)],
  ['another phone number', ({ ticket }) => (ticket.attendeePhone = '13900009999')],
  ['a lost right', ({ faults }) => faults.once('GET /account/access-context', { change: 'userId', to: 'x' })],
])('after %s a confirmation sends nothing', async (_, change) => {
  // Setting the time without fake timers replaces only Date; this puts the real one back even if
  // the test fails.
  onTestFinished(() => void vi.useRealTimers());
  const scene = await openScanner();
  await scene.scan();
  await screen.findByText('确认此票券签到');
  change(scene);
  await press('确认此票券签到');
  await screen.findByText('票券资料、权限或有效期已变化，请重新扫码核对。');
  expect(scene.sent(CHECKIN)).toHaveLength(0);
});

test.each(['reply lost', 'app left'])('an unknown outcome ends all scanning: %s', async (trouble) => {
  const { scan, faults, onDispatch, onConfirmed } = await openScanner();
  // Holding the reply keeps the check-in in flight while the app is left; the other case loses the
  // reply after the request has been handled.
  if (trouble === 'app left') faults.hold(CHECKIN);
  else faults.once(CHECKIN, { lost: 'after' });
  await scan();
  await press('确认此票券签到');
  // onDispatch comes just before the request, so leaving the app from here on falls after the
  // point of no return.
  await vi.waitFor(() => expect(onDispatch).toHaveBeenCalledOnce());
  if (trouble === 'app left') await leaveAndReturn();
  await screen.findByText(UNCONFIRMED);
  // Starting, rescanning and confirming are all gone, since any of them could lead to a second
  // check-in.
  expect(screen.queryByText(/开启相机扫码|重新扫码$|确认此票券签到/)).toBeNull();
  expect(onConfirmed).not.toHaveBeenCalled();
});

test('the camera stops in the background and when it breaks', async () => {
  await openScanner();
  await leaveAndReturn();
  screen.getByText('扫码已暂停；返回后请重新开启相机并核对权限。');
  expect(runningCameras.size).toBe(0);
  await press('开启相机扫码');
  act(() => [...runningCameras][0]!.onError());
  screen.getByText('相机暂不可用，请返回使用手工签到码。');
  expect(runningCameras.size).toBe(0);
});

test('a permission that was refused for good leads to the settings', async () => {
  // Must be set before openScanner, because the button pressed in there already asks for the
  // permission.
  setCameraAnswer({ granted: false, canAskAgain: false });
  await openScanner();
  await screen.findByText('尚未获得相机权限；可在设置中授权，也可返回使用手工签到码。');
  await press('前往系统设置');
  expect(openedUrls).toEqual(['app-settings:']);
});
