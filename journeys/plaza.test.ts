import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();

test('whoever comes back from a post reads on at the same place', async () => {
  const { plaza, posts } = phone.sandbox.world;
  const pages = () => phone.sandbox.sent('GET /plaza').length;
  await phone.signIn();
  const title = plaza.all.slice(50).flatMap(({ subjectId }) => posts.byId(subjectId)?.title ?? [])[0]!;
  const isBackAtPlace = await phone.openRow(phone.text(title));
  await phone.heading(title).waitFor();
  const before = pages();
  expect(before).toBeGreaterThanOrEqual(3);
  await phone.page.goBack();
  await isBackAtPlace();
  expect(pages()).toBe(before);
});

test('a like can be taken back at once, though a line at the top tells of it', async () => {
  await phone.signIn();
  await phone.rest();
  const { x, y } = (await phone.button(/^点赞/).first().boundingBox())!;
  for (const outcome of ['已点赞', '已取消点赞']) {
    await phone.page.mouse.click(x + 10, y + 10);
    await phone.waitUntilInSight(outcome);
    await phone.rest();
  }
});
