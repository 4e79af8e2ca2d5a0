/*
 * Runs the deletion screen against a sandbox server, from the first status check to the cleanup
 * after signing out. Besides the texts on screen, the tests look at the requests sent and at the
 * marker kept on the device, since these two show whether a deletion was really asked for.
 */
import { render, renderHook, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { ownView } from '../../../../sandbox/world/accounts';
import { useFreeActivityRetentionLifecycle } from '../../../activities/retention/useFreeActivityRetentionLifecycle';
import { API_URL } from '../../../core/api';
import { answer, isEnabled, press, type } from '../../../core/testing/hands';
import { connectSandbox } from '../../../core/testing/sandbox';
import { watchSessionExpiry } from '../../../core/testing/watchSessionExpiry';
import { openDialog } from '../../../platform/dialogs';
import { freeActivityDeletionBinding } from '../../activities/retention/freeActivityDeletion';
import { IOSAccountDeletionScreen } from './IOSAccountDeletionScreen';

const POST = 'POST /me/account-deletion';
const FIELD = '输入 DELETE 确认注销';
const PREPARE = '核对身份并继续注销';
/**
 * Must match the controller's sentence for a status that couldn't be read, word for word.
 */
const UNREAD = '无法确认账号身份或注销状态。登录失效不代表注销成功，请重新登录或联系平台核验。';

/**
 * The marker is looked up by the same API address and account id that the controller uses. Calling
 * show again after an unmount stands for coming back to the screen.
 */
async function setUp() {
  const sandbox = connectSandbox();
  const user = ownView(sandbox.world.accounts.zhou);
  const token = await sandbox.signIn(sandbox.world.accounts.zhou);
  const show = () =>
    render(<IOSAccountDeletionScreen {...{ token, user }} navigate={vi.fn()} onLogout={vi.fn()} />);
  return { sandbox, show, marker: () => freeActivityDeletionBinding({ api: API_URL, accountId: user.id }) };
}

/**
 * Waits for the field, which needs a finished status check, and leaves the dialog open for the
 * test to answer.
 */
async function openQuestion() {
  await screen.findByPlaceholderText(FIELD);
  type(FIELD, 'DELETE');
  await press(PREPARE);
  await waitFor(() => expect(openDialog()?.title).toBe('确认永久注销账号？'));
}

test('a deletion needs a yes, and its marker goes once the member has signed out', async () => {
  const { sandbox, show, marker } = await setUp();
  show();
  await openQuestion();
  await answer('保留账号');
  // After a no, the button works again and no marker exists, because the marker is written only
  // after a yes.
  expect([isEnabled(PREPARE), await marker()]).toEqual([true, null]);
  await openQuestion();
  await answer('确认注销');
  await screen.findByText('注销申请正在处理，不代表数据已全部删除。请勿重复提交。');
  sandbox.world.later.decide('account deletion');
  await press('查询注销状态');
  await screen.findByText('账号已注销。本机报名资料清理仍在核对，退出当前账号后会继续清理。');
  // Asking for the status must not repeat the request, so one POST is all there is.
  expect(sandbox.sent(POST)).toHaveLength(1);

  // Nobody is signed in here, so the platform is the only thing that differs between the two
  // renders.
  const signedOut = { apiUrl: API_URL, accountId: null, sessionActive: false, identityReady: true };
  const { rerender } = renderHook(
    (platform) =>
      useFreeActivityRetentionLifecycle({
        ...signedOut,
        platform,
        getActiveIdentity: () => ({ kind: 'anonymous' }),
      }),
    { initialProps: 'android' },
  );
  // Lets lazily loaded code finish on android first. Otherwise the marker might still be there
  // only because the cleanup had not had time to run.
  await vi.dynamicImportSettled();
  expect((await marker())?.state).toBe('confirmed');
  rerender('ios');
  await expect.poll(marker).toBeNull();
});

test('an attempt that the server knows nothing of never lets the member ask again', async () => {
  const { sandbox, show } = await setUp();
  const { unmount } = show();
  await openQuestion();
  // The request is lost before it reaches the server, so the server has no receipt while the
  // device already has its marker. On the second visit that mismatch ends as an unknown state, and
  // the field isn't offered.
  sandbox.faults.once(POST, { lost: 'before' });
  await answer('确认注销');
  await screen.findByText(/^注销未确认完成。.+不会自动重发申请。$/);
  unmount();
  show();
  await screen.findByText(UNREAD);
  expect(screen.queryByPlaceholderText(FIELD)).toBeNull();
});

test('a yes that comes after the screen has gone does nothing', async () => {
  const { sandbox, show, marker } = await setUp();
  const { unmount } = show();
  await openQuestion();
  // Unmounting aborts the running operation. The dialog can still be answered, but the yes is then
  // ignored before a marker or a request is made.
  unmount();
  await answer('确认注销');
  expect([await marker(), sandbox.sent(POST)]).toEqual([null, []]);
});

// With no receipt on the server, the status check goes on to compare the identity. Either another
// public id or a refused call must end it.
test.each([{ change: 'publicId', to: 'ZTV1' }, { refuse: 401 }])(
  'an identity check with %j stops it',
  async (fault) => {
    const { sandbox, show } = await setUp();
    const expired = watchSessionExpiry();
    sandbox.faults.once('GET /auth/me', fault);
    show();
    await screen.findByText(UNREAD);
    // Even the 401 stays a matter of this screen and doesn't end the session.
    expect(expired).not.toHaveBeenCalled();
  },
);
