import { expect } from 'vitest';

import { createSandbox } from '../sandbox/sandbox';
import { createRoute } from '../src/navigation/routes';
import { emptyDisk } from './device';
import { test } from './phone';

test('a full disk keeps a member out of a community only for as long as it lasts', async ({ start }) => {
  const sandbox = createSandbox();
  const { accounts, communities } = sandbox.world;
  const disk = emptyDisk();
  const phone = start({ sandbox, disk, as: accounts.zhou });
  await phone.open(createRoute('community', communities.garden.id));
  await phone.press('同意社群加入协议');
  disk.free = 0;
  await phone.press('免费加入');
  await phone.rest();
  expect(sandbox.sent('POST /communities/{id}/join')).toHaveLength(0);

  disk.free = undefined;
  await phone.press('免费加入');
  await expect.poll(() => sandbox.sent('POST /communities/{id}/join')).toHaveLength(1);
});

test('no viewer is offered an invoice that only half fits on the disk', async ({ start }) => {
  const sandbox = createSandbox();
  const phone = start({
    sandbox,
    as: sandbox.world.accounts.chen,
    folder: 'content://documents/tree/invoices/',
    disk: { ...emptyDisk(), free: 100 },
  });
  await phone.open(createRoute('orders', 'after-sales:invoices'));
  await phone.press('保存并用本机应用查看');
  await phone.press('PDF');
  await phone.find(/^原票已保存/);
  expect(phone.asked).toEqual([]);
});
