/*
 * Looks after a course that already runs: previews its saved lessons, blocks a learner and exports
 * the roster. The first test signs in, and the second goes on with that session. `openCourse`
 * restarts the app at a course's page, and `tap` presses buttons that may lie further down. The
 * export is read back from the browser's storage and parsed, so the block is checked in the file
 * as well as on the screen.
 */
import { parse } from 'csv-parse/sync';
import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { button, field, scrollTo, text } = phone;
const { faults, sent, world } = phone.sandbox;

const openCourse = async (title: string) => {
  await phone.restart(`#courseManageDetail/${world.courses.titled(title).id}`);
  await button('查看学员名单').waitFor();
};

async function tap(name: string): Promise<void> {
  await scrollTo(button(name));
  await button(name).click();
}

test('an author reads, watches, hears and sees the saved lessons', async () => {
  await phone.signIn();
  await openCourse('把一本书读出声');
  await tap('预览课程');
  await tap('预览已保存的选一段合适的');
  await text('沙盒替身：浏览器无法阻止截屏，手机上会阻止').waitFor();
  await expect.poll(() => text(/先默读两遍/).count()).toBe(2);

  for (const lesson of ['在哪里换气', '一段示范']) {
    await tap(`预览已保存的${lesson}`);
    // At double speed the position gets to 2 seconds after about one second of playing.
    await button('2倍').click();
    await button('播放预览').click();
    await text(/^预览位置：[2-8] 秒/).waitFor();
  }
  await phone.setAppState('background');
  await phone.setAppState('active');
  await text('已停止后台预览。返回后请重新获取预览授权。').waitFor();
  // The video element itself has to go, not just pause.
  expect(await phone.page.locator('video').count()).toBe(0);

  await tap('预览已保存的练习用的十个段落');
  await phone.page.getByLabel('已保存的图片课件').waitFor();
  await button('返回课程预览').click();
  // The notice about screenshots belongs to the lesson's preview and has to leave with it.
  await text(/^沙盒替身/).waitFor({ state: 'hidden' });
});

test('a learner is blocked once though the reply is lost, and stands so in the saved roster', async () => {
  const BLOCK = 'POST /courses/{id}/learners/{userId}/block';
  await openCourse('慢读一首诗');
  await tap('读取学员与学习统计');
  await field('限制原因（2至500字，会写入审计）').fill('把课件转发到了别处');
  faults.once(BLOCK, { lost: 'after' });
  await button('限制 周一宁 学习').click();
  await button('确认').click();
  await text('操作结果尚未确认，请刷新原记录；不会自动重复提交').waitFor();
  await button('读取学员与学习统计').click();
  // The button to lift the block stands where the one to set it was, which tells that the lost
  // request took effect.
  await button('恢复 周一宁 学习').waitFor();
  expect(sent(BLOCK)).toHaveLength(1);

  await button('查看学员名单').click();
  // 23 learners at 10 a page make 3 pages. The export below has to hold all 23, not the 10 in
  // view.
  await text('第 1 / 3 页 · 当前 10 人 · 共 23 人').waitFor();
  await phone.willSave();
  await button('导出学员资料').click();
  await button('确认导出').click();
  await text(/^已保存 23 条资料/).waitFor();
  const name = await phone.page.evaluate(async () => {
    for await (const file of (await navigator.storage.getDirectory()).keys())
      if (file.endsWith('.csv')) return file;
    return '';
  });
  // Without `bom`, a byte order mark would stick to the first cell.
  const rows: string[][] = parse(await phone.savedText(name), { bom: true });
  expect(rows.find((row) => row.includes('周一宁'))).toContain('把课件转发到了别处');
});
