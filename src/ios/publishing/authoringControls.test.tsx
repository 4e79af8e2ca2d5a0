import { act, render, renderHook, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { answer, isEnabled, leaveAndReturn, press } from '../../core/testing/hands';
import { setAppState } from '../../platform/appLifecycle.node';
import { openDialog } from '../../platform/dialogs';
import { IOSDraftActionBar } from '../forms/IOSDraftActionBar';
import { useIOSPresentationScope } from '../forms/useIOSPresentationScope';
import { IOSPublishPreview } from './IOSPublishPreview';

const barProps = () => ({
  scopeKey: '1',
  hasInput: true,
  hasSavedDraft: true,
  onSave: vi.fn(),
  onRestore: vi.fn(),
  onDelete: vi.fn(),
});
const choices = () => openDialog()?.buttons.map(({ text }) => text);

test('restoring is the first button’s job in an empty form, and the menu’s in a filled one', async () => {
  const props = barProps();
  const { rerender } = render(<IOSDraftActionBar {...props} hasInput={false} hasSavedDraft={false} />);
  expect([isEnabled('保存草稿'), screen.queryByText('⋯')]).toEqual([false, null]);

  rerender(<IOSDraftActionBar {...props} hasInput={false} />);
  await press('恢复草稿');
  await press('更多草稿操作');
  expect(choices()).toEqual(['删除本机草稿', '取消']);
  await answer('取消');

  const more = [{ id: 'server', title: '保存活动草稿', onPress: vi.fn(), disabled: true }];
  rerender(<IOSDraftActionBar {...props} more={more} />);
  await press('保存草稿');
  await press('更多草稿操作');
  expect(choices()).toEqual(['恢复已保存草稿', '删除本机草稿', '取消']);
  await answer('删除本机草稿');
  expect([props.onRestore, props.onSave, props.onDelete].map(({ mock }) => mock.calls.length)).toEqual([
    1, 1, 1,
  ]);
});

test.each([
  ['it was withdrawn', { onDelete: undefined }],
  ['the form moved on', { scopeKey: '2' }],
  ['the bar was turned off', { disabled: true }],
  ['the app was away', null],
])('a choice in the menu does nothing after %s', async (_, change) => {
  const props = barProps();
  const { rerender } = render(<IOSDraftActionBar {...props} />);
  await press('更多草稿操作');
  if (change) rerender(<IOSDraftActionBar {...props} {...change} />);
  else await leaveAndReturn();
  await answer('删除本机草稿');
  expect(props.onDelete).not.toHaveBeenCalled();
});

test('the paid part shows only in the reader’s view, which another destination ends', async () => {
  const protectedContent = { diamonds: 0, body: '秘方', documents: [{ fileName: '菜谱.pdf' }] };
  const props = { visible: true, onClose: vi.fn(), title: '题', body: '文', protectedContent };
  const { rerender } = render(<IOSPublishPreview {...props} destination="甲" />);
  screen.getByText('付费 未设置 钻解锁 ·当前预览未解锁读者视角，不展示付费正文。');
  expect(screen.queryByText(/秘方|菜谱/)).toBeNull();
  await press('预览解锁后效果');
  screen.getByText('秘方');
  screen.getByText('付费附件：菜谱.pdf');
  rerender(<IOSPublishPreview {...props} destination="乙" />);
  expect(screen.queryByText(/秘方|菜谱/)).toBeNull();
  await press('返回编辑');
  expect(props.onClose).toHaveBeenCalledOnce();
});

test('a blank title is pointed out, but only the form’s own verdict stops the publication', async () => {
  const confirmation = { onConfirm: vi.fn(), busy: false, disabled: false };
  const props = { visible: true, onClose: vi.fn(), title: ' ', body: '文', destination: '', confirmation };
  const { rerender } = render(<IOSPublishPreview {...props} />);
  screen.getByText('未填写标题');
  screen.getByText('这是未完成的草稿预览；发布前请补全必填资料。');
  await press('确认发布');
  rerender(<IOSPublishPreview {...props} incomplete />);
  await act(async () => screen.getByText('确认发布').click());
  expect(confirmation.onConfirm).toHaveBeenCalledOnce();
});

test('the shortest trip out of the app ends a sheet’s scope for good', async () => {
  const { result } = renderHook(() => useIOSPresentationScope(true));
  const before = result.current;
  await act(async () => {
    setAppState('inactive');
    setAppState('active');
  });
  expect([before(), result.current()]).toEqual([false, true]);
});
