import { beforeEach, expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { button, text } = phone;

beforeEach(async () => {
  await phone.signIn();
  await phone.restart(`#management/${phone.sandbox.world.communities.reading.id}`);
  await button('社群成员').click();
  await phone.scrollTo(button('下一页'));
});

test('another page of members begins with its first, and a look at one of them ends where it began', async () => {
  await button('下一页').click();
  await text(/第 2 页$/).waitFor();
  await phone.waitUntilInSight(/第 2 页$/);
  const isThere = await phone.openRow(button(/^查看成员/).last());
  await phone.waitUntilInSight('成员资料');
  await button('返回成员列表').click();
  await isThere();
});

test.each([
  ['下一页', /第 2 页$/],
  ['查询成员', /第 1 页$/],
])('"%s" stays under the finger until its page is there', async (name, shown) => {
  await phone.scrollTo(button(name));
  const answer = phone.sandbox.faults.hold('GET /communities/{id}/members/query');
  const place = async () => (await button(name).boundingBox())!.y;
  const before = await place();
  await button(name).click();
  expect(Math.abs((await place()) - before)).toBeLessThan(2);
  answer();
  await text(shown).waitFor();
});
