import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { press } from '../../core/testing/hands';
import { drawLowRows } from '../../core/testing/lowRows';
import { files } from '../../platform/files.node';
import { sharedContents, willShare } from '../../platform/shareSheet.node';
import { setOpenPaths } from '../../platform/shutPaths';
import { connectManager } from '../testing/connectManager';
import { CommunityReportsScreen } from './CommunityReportsScreen';

drawLowRows();

const cached = () => files.list(files.cacheDirectory()!);

async function show() {
  const manager = await connectManager();
  const onRefreshAccess = vi.fn(manager.readAccess);
  render(
    <CommunityReportsScreen
      {...manager.scope}
      access={await manager.readAccess()}
      onRefreshAccess={onRefreshAccess}
    />,
  );
  return { ...manager, onRefreshAccess };
}

test.each([
  ['unknown', /^已将 \d+ 条成员记录交给系统分享，请在接收位置确认文件。$/],
  ['dismissed', '已取消系统分享，临时文件将清理；未确认保存副本。'],
] as const)(
  'an export that ends as %s leaves no file of its own or of an earlier one',
  async (outcome, sentence) => {
    await files.writeText(`${files.cacheDirectory()}ztv-members-1700000000.csv`, '旧的');
    await files.writeText(`${files.cacheDirectory()}other.csv`, '别人的');
    const { world } = await show();
    willShare(outcome);
    await press('导出成员 CSV 文件');
    await screen.findByText(sentence);
    expect(sharedContents[0]?.fileText).toContain(`"${world.accounts.zhou.phone}"`);
    await vi.waitFor(async () => expect(await cached()).toEqual(['other.csv']));
  },
);

test.each([
  [0, '导出权限已撤销，未导出文件', 0],
  [1, '导出失败', 1],
  [2, '导出失败', 1],
])('a right that is gone after %i proofs shares nothing', async (proofs, sentence, downloads) => {
  const { onRefreshAccess, readAccess, owner, sent } = await show();
  onRefreshAccess.mockImplementation(() => {
    if (onRefreshAccess.mock.calls.length > proofs) owner.capabilities = [];
    return readAccess();
  });
  await press('导出成员 CSV 文件');
  await screen.findByText(sentence);
  expect(sharedContents).toEqual([]);
  expect(sent('GET /communities/{id}/members/export')).toHaveLength(downloads);
  await vi.waitFor(async () => expect((await cached()).join()).not.toContain('ztv-members'));
});

test('the logs are filtered by a whole account id, or by an action', async () => {
  const { sent, world } = await show();
  const filterBy = async (value: string) => {
    fireEvent.change(screen.getByLabelText('成员账号筛选'), { target: { value } });
    await press('应用日志筛选');
  };
  await filterBy('周一宁');
  screen.getByText('请填写完整的成员账号编号，或留空查看全部');
  await filterBy(` ${world.accounts.zhou.id.toUpperCase()} `);
  await vi.waitFor(() => expect(screen.getAllByText('成员加入社群')).toHaveLength(1));
  for (const name of ['经营审计', '筛选操作：全部', '版本资源']) await press(name);
  await screen.findByText('对象：社群版本 · 风险：需关注');
  expect(sent('GET /communities/{id}/audit').at(-1)?.query).toContain(
    'action=community.plan&page=1&pageSize=10',
  );
});

test('with the checks on, a foreign page or a lost right hides the records until a read passes', async () => {
  setOpenPaths(['communityLogChecksEnabled']);
  const { faults, owner, sent } = await show();
  const EVENTS = 'GET /communities/{id}/member-events';
  const hasRecords = () => screen.queryAllByText(/ · \d{4}-/).length > 0;
  await vi.waitFor(() => expect(hasRecords()).toBe(true));
  faults.once(EVENTS, { change: 'scope.communityId', to: 'another' });
  await press('加载更多日志');
  await screen.findByText('暂时无法确认这些记录，请稍后再试');
  expect(hasRecords()).toBe(false);

  await press('刷新日志');
  await vi.waitFor(() => expect(hasRecords()).toBe(true));
  const reads = sent(EVENTS).length;
  owner.capabilities = [];
  await press('加载更多日志');
  await screen.findByText('当前账号已无权读取这项社群报表，请刷新权限');
  expect(hasRecords()).toBe(false);
  expect(screen.queryByText('加载更多日志')).toBeNull();
  expect(sent(EVENTS)).toHaveLength(reads);
});
