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
