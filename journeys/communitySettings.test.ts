import { parse } from 'csv-parse/sync';
import { expect, test } from 'vitest';

import { pictureUrl } from '../sandbox/pictures/pictureUrl';
import { memberCount } from '../sandbox/world/communities';
import { androidManagementEntries } from '../src/navigation/managementEntries';
import { startPhone } from './phone';

const phone = startPhone();
const { button, field, text } = phone;
const { world, faults, sent } = phone.sandbox;
const community = world.communities.reading;
const SAVE = 'PATCH /communities/{id}/settings';
const CHANGE = 'POST /communities/{id}/members/{member}/changes';

async function openManagement(account = world.accounts.lin) {
  await phone.signIn(account);
  await phone.restart(`#management/${community.id}`);
}

async function save(title: string) {
  await button(title).click();
  await button('确认保存').click();
}

test("an owner changes name and picture, meets another's change, and loses the reply", async () => {
  await openManagement();
  await button('社群资料').click();
  await field('社群名称（2至100字）').fill('河边读书会');
  const coverUrl = pictureUrl('book', '河边读书会');
  await phone.page.getByLabel('社群封面地址').fill(coverUrl);
  await phone.page.getByAltText('社群海报预览').waitFor({ state: 'attached' });
  await phone.page.getByLabel('社群海报加载中').waitFor({ state: 'detached' });
  await button('移除社群海报').scrollIntoViewIfNeeded();
  await phone.screenshot('settings-picture');

  community.name = '城南夜读会';
  await save('保存社群设置');
  await text('最新设置：城南夜读会').waitFor();
  await text('我的草稿：河边读书会').scrollIntoViewIfNeeded();
  await phone.screenshot('settings-conflict');
  await button('保留我的修改，按最新设置继续编辑').click();
  await button('确认继续编辑').click();

  faults.once(SAVE, { lost: 'after' });
  await save('保存社群设置');
  await button('核对上次保存').click();
  await text('当前设置与填写内容一致，但无法确认上次请求是否成功；未重新提交。').waitFor();
  expect(sent(SAVE)).toHaveLength(1);
  expect(community).toMatchObject({ name: '河边读书会', coverUrl });
});

test('an owner invites, exports, and makes an admin who sees exactly what was granted', async () => {
  await openManagement();
  await button('社群成员').click();
  await button('邀请入群').click();
  await button('复制邀请链接').click();
  await text('已复制邀请链接，好友需在加入页自行确认。').waitFor();
  expect(await phone.copiedText()).toBe(`https://www.zentrova.example/communities/${community.id}`);

  await phone.willSave();
  await button('导出成员资料').click();
  await button('确认导出').click();
  await text(/^已保存 \d+ 条资料/).waitFor();
  const saved = await phone.savedText(`ztv-members-${new Date().toISOString().slice(0, 10)}.csv`);
  expect(parse(saved, { bom: true, columns: true })).toHaveLength(memberCount(community));

  await button('查看成员 周一宁').click();
  await button('管理员').click();
  for (const name of ['课程管理', '数据导出']) await phone.page.getByRole('checkbox', { name }).click();
  faults.once(CHANGE, { lost: 'after' });
  await save('保存成员设置');
  await text('操作结果尚未确认，请核对这位成员，不要重复提交。').waitFor();
  await phone.restart(`#communityMembers/${community.id}`);
  await button('查看成员 周一宁').click();
  await text('已核实的成员修改：1 次').waitFor();
  expect(sent(CHANGE)).toHaveLength(1);

  await openManagement(world.accounts.zhou);
  await button('课程经营').waitFor();
  const shown = [];
  for (const { label } of androidManagementEntries) if (await button(label).isVisible()) shown.push(label);
  expect(shown).toEqual(['课程经营', '经营数据中心']);
});
