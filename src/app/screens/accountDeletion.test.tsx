import { act, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { ownView } from '../../../sandbox/world/accounts';
import { createAndroidNavigationState } from '../navigation/createAndroidNavigationState';
import { answer, isEnabled, press, type } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { AndroidNavigationContext } from '../../navigation/navigationContext';
import { setAppState } from '../../platform/appLifecycle.node';
import { openDialog } from '../../platform/dialogs';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { AndroidAccountDeletionScreen } from '../../account/deletion/AndroidAccountDeletionScreen';

const POST = 'POST /me/account-deletion';
const FIELD = '输入 DELETE 确认注销';
const PREPARE = '核对身份并继续注销';

async function show() {
  setSecureStore(createMemoryStore());
  setAppState('active');
  const sandbox = connectSandbox();
  const { zhou } = sandbox.world.accounts;
  const token = await sandbox.signIn(zhou);
  const navigate = vi.fn();
  const navigation = createAndroidNavigationState(async () => true);
  navigation.synchronize('scope', { screen: 'settings', entityId: 'account-deletion' });
  render(
    <AndroidNavigationContext value={navigation}>
      <AndroidAccountDeletionScreen
        token={token}
        user={ownView(zhou)}
        navigate={navigate}
        onLogout={vi.fn()}
      />
    </AndroidNavigationContext>,
  );
  await screen.findByPlaceholderText(FIELD);
  return { sandbox, navigate, back: () => navigation.back(null, vi.fn(), vi.fn()) };
}

async function openQuestion() {
  type(FIELD, 'DELETE');
  await press(PREPARE);
  await waitFor(() => expect(openDialog()?.title).toBe('确认永久注销账号？'));
}

test('the request needs the word and a yes, and the screen is not left while it runs', async () => {
  const { sandbox, navigate, back } = await show();
  type(FIELD, 'delete');
  expect(isEnabled(PREPARE)).toBe(false);
  await openQuestion();
  await answer('保留账号');
  expect(sandbox.sent(POST)).toEqual([]);

  await openQuestion();
  const reply = sandbox.faults.hold(POST);
  await answer('确认注销');
  back();
  expect([isEnabled('正在提交…'), isEnabled('退出当前账号'), navigate.mock.calls]).toEqual([
    false,
    false,
    [],
  ]);
  reply();
  await screen.findByText('注销申请正在处理，不代表数据已全部删除。请勿重复提交。');
  back();
  expect(navigate).toHaveBeenCalledWith('settings');

  sandbox.world.later.decide('account deletion');
  sandbox.faults.once('GET /me/account-deletion', {
    change: 'retainedFinancialDataNotice',
    to: 'SQLSTATE 1',
  });
  await press('查询注销状态');
  await screen.findByText('依法需要保留的交易等记录不会立即删除，具体请查看隐私政策或联系平台。');
  expect(screen.queryByText('查询注销状态')).toBeNull();
});

test('a question that was open when the app left no longer counts', async () => {
  const { sandbox } = await show();
  await openQuestion();
  await act(async () => setAppState('background'));
  screen.getByText('页面状态已变化，请重新查询账号与注销状态。');
  await act(async () => setAppState('active'));
  await screen.findByPlaceholderText(FIELD);
  await answer('确认注销');
  expect(isEnabled(PREPARE)).toBe(true);
  expect(sandbox.sent(POST)).toEqual([]);
});
