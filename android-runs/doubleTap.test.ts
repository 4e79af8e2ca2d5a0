import { expect } from 'vitest';

import { type Phone, test } from './phone';

/** The second tap meets whatever stands there by then. */
async function doubleTap(phone: Phone, name: string): Promise<void> {
  await phone.rest();
  const { left, top, width, height } = await phone.find(name);
  const [x, y] = [left + width / 2, top + height / 2];
  for (const pauseMs of [1000, 150]) {
    const met = phone
      .visible()
      .findLast(
        (box) => x >= box.left && x < box.left + box.width && y >= box.top && y < box.top + box.height,
      );
    phone.touch({ ...met!, left: x, top: y }, pauseMs);
    await new Promise((resolve) => setTimeout(resolve, 60));
  }
}

test('the second tap of a double tap on the way to WeChat does not cancel the payment', async ({ start }) => {
  const phone = start({ wechat: true });
  const { id } = phone.sandbox.world.courses.titled('第一卷胶片');
  await phone.open({ screen: 'courseDetail', entityId: id });
  await phone.press('微信购买');
  await phone.press('查看付款信息');
  await phone.find('确认并前往微信');
  // Else WeChat would be back before the second tap, on a fast machine.
  const answer = phone.sandbox.faults.hold('GET /commerce/app-capabilities');
  await doubleTap(phone, '确认并前往微信');
  answer();
  await phone.rest();
  expect(phone.shows(/^已取消本次确认/)).toBe(false);
});
