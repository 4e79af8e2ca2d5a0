import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const keyboardTop = 450;

test('a page ends at the keyboard, once, and a hidden draft takes no typing', async () => {
  await phone.signIn();
  await phone.tab('社群').waitFor();
  await phone.page.evaluate((height) => {
    Object.defineProperty(visualViewport, 'height', { value: height });
    visualViewport!.dispatchEvent(new Event('resize'));
  }, keyboardTop);
  await phone.openLink(`posts/${phone.sandbox.world.posts.titled('旧书店要关了').id}`);
  const pageEnd = async () => {
    const box = await phone.page.getByTestId('virtualized-screen').last().boundingBox();
    return box && box.y + box.height;
  };
  await phone.heading('旧书店要关了').waitFor();
  await expect.poll(pageEnd).toBe(keyboardTop);

  await phone.button(/^评论/).click();
  const draft = phone.page.getByPlaceholder('写下你的评论…');
  await draft.focus();
  await expect.poll(pageEnd).toBe(keyboardTop);

  // A finger on a phone leaves the focus where it is; a mouse wouldn't.
  await phone.button(/^查看作者/).dispatchEvent('click');
  await phone.page.keyboard.type('unseen');
  expect(await draft.inputValue()).toBe('');
});
