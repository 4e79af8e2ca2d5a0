import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { button, text } = phone;

test('a manager upholds a report whose reply is lost, edits another’s paid post and reads the reports', async () => {
  const { faults, sent, world } = phone.sandbox;
  const reported = world.posts.byId(world.reports.at(-1)!.targetId)!;
  const paid = world.posts.titled('整理了读书会两年来读过的二十三本书');
  Object.assign(paid, { authorId: world.accounts.named('沈砚秋').id, createdAt: world.timestamp() });
  await phone.signIn();
  await phone.tab('我的').click();
  await button('社群管理').click();
  await button('内容管理').click();
  await button('举报审核').click();

  faults.once('POST /reports/{id}/review', { lost: 'after' });
  await button('成立并隐藏').first().click();
  await button('确认').click();
  await text('操作结果还没确认，请刷新查看原记录，先不要重复提交').waitFor();
  await phone.back();
  await button(new RegExp(reported.title))
    .getByText(/已隐藏/)
    .waitFor();
  expect(sent('POST /reports/{id}/review')).toHaveLength(1);

  await text(paid.title).click();
  await button('编辑原内容').click();
  const title = phone.page.getByRole('textbox').filter({ visible: true }).first();
  await title.fill('两年，二十三本书');

  // Even while the list under the editor can't be read again, the way back stays open.
  faults.once('GET /communities/{id}/posts/manage/page', { refuse: 500 });
  await phone.setAppState('background');
  await phone.setAppState('active');
  await button('重新加载').waitFor();
  await phone.back();
  await button('继续编辑').click();
  await button('重新加载').click();
  await button('保存修改').click();
  await text('已确认修改保存成功，尚未自动发布。').waitFor();
  await phone.back();
  await text('内容记录').waitFor();
  await text('两年，二十三本书').waitFor();
  await phone.back();
  await button('返回社群管理').click();

  const isInPlace = await phone.openRow(button('经营数据中心'));
  await button('近 365 天').click();
  await text(/^有效成员：\d+$/).waitFor();
  await phone.back();
  await isInPlace();

  await button('经营审计').click();
  await button('查看变更详情').first().click();
  await text('原因：剧透').waitFor();
  await button('返回社群管理').click();
  await text('社群经营审计').waitFor();

  await phone.restart(`#memberEvents/${reported.communityId}`);
  await text('调整成员身份或个人权限').waitFor();
});
