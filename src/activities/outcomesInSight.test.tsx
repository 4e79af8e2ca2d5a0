import { render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { pressFarBelow } from '../ui/testing/pressFarBelow';
import { fill, press } from '../core/testing/hands';
import { Screen } from '../ui/widgets';
import { AndroidActivityDraftEntry } from './manage/draft/AndroidActivityDraftEntry';
import { AndroidActivityOrganizerPanel } from './manage/organizer/AndroidActivityOrganizerPanel';
import { AndroidActivitiesScreen } from './page/AndroidActivitiesScreen';
import { DRAFT, managedScene } from './testing/managedScene';

test('a registration is answered in sight', async () => {
  const { scope } = managedScene('去菜场认菜');
  render(<AndroidActivitiesScreen {...scope} navigate={vi.fn()} />);
  await press(await screen.findByRole('radio', { name: '跟着走' }));
  expect(await pressFarBelow('确认免费报名', '请填写参加人姓名和有效手机号')).toBe(0);
});

test('each save of a draft is answered in sight', async () => {
  const { scope } = managedScene(DRAFT);
  render(
    <Screen>
      <AndroidActivityDraftEntry {...scope} contextVersion="1" />
    </Screen>,
  );
  await press('编辑活动草稿');
  await screen.findByLabelText('活动名称');
  for (const name of ['春天的诗', '夏天的诗']) {
    fill('活动名称', name);
    expect(await pressFarBelow('保存活动草稿', '草稿已保存并核对，尚未发布。', '确认')).toBe(0);
  }
});

test('a postponement is answered in sight', async () => {
  const { scope } = managedScene('旧书交换日');
  render(
    <Screen>
      <AndroidActivityOrganizerPanel {...scope} contextVersion="1" />
    </Screen>,
  );
  await press('延期或取消活动');
  await screen.findByLabelText('活动变更说明');
  fill('活动变更说明', '下雨');
  await press('核对操作影响');
  const done = '活动已延期，原活动和变更记录已核对；通知投递结果未单独验证。';
  expect(await pressFarBelow('确认延期活动', done, '确认执行')).toBe(0);
});
