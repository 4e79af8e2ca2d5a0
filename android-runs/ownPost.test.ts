import { expect } from 'vitest';

import { test } from './phone';

test.for([
  [0, '图文'],
  [900, '图文'],
  [900, '活动'],
] as const)(
  'after reading %i points of the community, and then its %s, a member finds their new post there',
  async ([points, kind], { start }) => {
    const phone = start();
    const page = () => phone.visible().findLast(({ view }) => view.name === 'RCTScrollView')!.view;
    await phone.press('社群');
    await phone.find(/^共 \d+ 条内容$/);
    for (let at = 300; at <= points; at += 300) {
      phone.views.scroll(page(), at);
      await phone.rest();
    }
    phone.views.scroll(page(), 0);
    await phone.rest();
    await phone.press(kind);
    await phone.press('发布');
    await phone.type('标题', '刚写好的一篇');
    await phone.type('分享观点、方法、案例或社群动态…', '今天读到第三章。');
    await phone.press('立即发布');
    await phone.press('确认提交');
    await phone.find(/^图文已发布到当前社群/);
    await phone.press('社群');
    await phone.press('图文');
    expect(phone.shows('刚写好的一篇')).toBe(true);
  },
);
