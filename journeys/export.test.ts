import { parse } from 'csv-parse/sync';
import { expect, onTestFinished, test } from 'vitest';

import { openExport } from './export';

test('a browser saves and shares the members, also when the press is too old for its dialog', async () => {
  const phone = await openExport();
  onTestFinished(() => phone.close());
  const nickname = '小满，"园丁",\n🌱';
  phone.sandbox.world.accounts.lin.nickname = nickname;

  await phone.willSave('cancel');
  await phone.confirmExport();
  await phone.page.getByText('已取消保存，未报告导出完成').waitFor();

  await phone.willSave();
  await phone.page.evaluate(
    () => void Object.defineProperty(navigator.userActivation, 'isActive', { value: false }),
  );
  await phone.confirmExport();
  const name = await phone.page.getByText(/^ztv-members-.+\.csv$/).innerText();
  await phone.button('选择保存位置').click();
  await phone.page.getByText(/^已保存 \d+ 条资料/).waitFor();
  const text = await phone.savedText(name);
  expect(text[0]).toBe('\uFEFF');
  const rows: Record<string, string>[] = parse(text, { bom: true, columns: true });
  expect(rows[0]).toMatchObject({ 昵称: nickname, 国家码: "'+86", 身份: '社群主' });

  await phone.willShare('shared');
  await phone.button('分享已保存文件').click();
  await phone.page.getByText('已打开系统分享，请在所选应用中确认发送结果。').waitFor();
  expect(await phone.sharedTexts()).toEqual([text.slice(1)]);
});
