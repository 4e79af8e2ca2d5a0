import { expect } from 'vitest';

import type { Name } from '../scripts/places';
import { createRoute } from '../src/navigation/routes';
import { type Phone, test } from './phone';
import type { Box } from './views/layOut';

const KEYBOARD_TOP = 500;
const bottomOf = ({ top, height }: Box) => top + height;

/** Where something ends on the screen once its page is scrolled as far as it goes. */
async function scrolledBottomOf(phone: Phone, name: Name): Promise<number> {
  phone.views.scroll((await phone.pageOf(name)).view, Infinity);
  return bottomOf(await phone.find(name));
}

test('the button of the sign-in can be scrolled clear of the keyboard, whose room goes with it', async ({
  start,
}) => {
  const phone = start({ as: null });
  await phone.type('手机号', '138');
  expect(await scrolledBottomOf(phone, '获取验证码')).toBeGreaterThan(KEYBOARD_TOP);
  await phone.showKeyboard(KEYBOARD_TOP);
  expect(await scrolledBottomOf(phone, '获取验证码')).toBeLessThanOrEqual(KEYBOARD_TOP);
  await phone.hideKeyboard();
  expect(await scrolledBottomOf(phone, '获取验证码')).toBeGreaterThan(KEYBOARD_TOP);
});

test('a pass code can be typed in small letters', async ({ start }) => {
  const phone = start({ as: null });
  await phone.press('Zentrova通行证登录');
  await phone.type('Zentrova通行证', 'ztv1001');
});

test('options can be typed with commas between them', async ({ start }) => {
  const phone = start();
  await phone.open(createRoute('manageActivities', phone.sandbox.world.communities.reading.id));
  await phone.type('筛选已载入活动名称', '书店通宵夜');
  for (const step of ['管理活动 书店通宵夜', '编辑活动草稿', '添加报名字段']) await phone.press(step);
  await phone.type('字段1选项（逗号或换行分隔）', '喝茶，喝咖啡');
});

test('a post gets the room once, and its draft loses the keyboard to the next screen', async ({ start }) => {
  const phone = start();
  await phone.open({ screen: 'postDetail', entityId: phone.sandbox.world.posts.titled('旧书店要关了').id });
  await phone.press(/^回复/);
  await phone.type(/回复|评论/, '');
  await phone.showKeyboard(KEYBOARD_TOP);
  expect(Math.abs(bottomOf(await phone.pageOf('发送回复')) - KEYBOARD_TOP)).toBeLessThan(2);

  expect(phone.views.hasFocus()).toBe(true);
  await phone.press(/^查看作者/);
  await phone.find('作者资料');
  expect(phone.views.hasFocus()).toBe(false);
});
