import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';

import { openLists } from './lists';

let lists: Awaited<ReturnType<typeof openLists>>;
beforeAll(async () => {
  lists = await openLists();
});
afterAll(() => lists?.close());

/** The rows in the tree, and the first of them that reaches into the screen. */
const look = (page: Page) =>
  page.getByTestId('row').evaluateAll((rows) => {
    const first = rows.find((row) => row.getBoundingClientRect().bottom > 120);
    return { rows: rows.length, first: first?.textContent?.match(/第 (\d+) 条/)?.[1] };
  });

test('a long list draws few rows, and is back at its place when it is built again', async () => {
  const page = await lists.open('virtualized', 2000);
  await page.mouse.move(195, 450);
  for (let turn = 0; turn < 40; turn++) {
    await page.mouse.wheel(0, 600);
    await page.waitForTimeout(20);
  }
  await expect.poll(async () => Number((await look(page)).first)).toBeGreaterThan(150);
  const { first, rows } = await look(page);
  expect(rows).toBeLessThan(60);

  await page.getByText('离开').click();
  await page.getByText('返回').click();
  await expect.poll(async () => (await look(page)).first).toBe(first);
});

test.each(['virtualized', 'plain'] as const)('a pull with the mouse refreshes a %s page', async (kind) => {
  const page = await lists.open(kind, 20);
  const row = page.getByText('第 2 条');
  const pull = async (distance: number) => {
    const { x, y } = (await row.boundingBox())!;
    await page.mouse.move(x, y);
    await page.mouse.down();
    await page.mouse.move(x, y + distance, { steps: 5 });
    await page.mouse.up();
  };
  await pull(60);
  await pull(200);
  await page.getByText('刷新 1 次，点开 0 次').waitFor();
  await row.click();
  await page.getByText('刷新 1 次，点开 1 次').waitFor();
});
