import { expect, test } from 'vitest';

import { postView } from '../../sandbox/world/posts';
import { apiRequest } from '../core/api';
import { inspectFile } from '../core/inspectFile';
import { connectSandbox } from '../core/testing/sandbox';
import { connectWechat } from '../core/testing/wechat';
import { openCourseCashPurchase } from '../courses/purchase/cash/openCourseCashPurchase';
import { addFile } from '../platform/files.node';
import { links, openedUrls } from '../platform/links.node';
import { openPaidAttachmentUploads } from '../publishing/attachments/openPaidAttachmentUploads';
import { createPaidAttachmentReader } from '../social/paid/createPaidAttachmentReader';
import { readPaidAttachments } from '../social/paid/paidAttachments';
import { openRechargeClient } from '../wallet/recharge/openRechargeClient';

const always = () => true;

// Every other test has a phone that is hours fast.
test.each([
  ['two seconds slow', -2000],
  ['five minutes slow', -300_000],
  ['five hours slow', -18_000_000],
  ['twenty minutes fast', 1_200_000],
])('a member whose phone is %s pays, downloads and uploads', async (_, off) => {
  const { signIn, world } = connectSandbox({ now: () => Date.now() - off });
  const token = await signIn();
  const member = { accountId: world.accounts.lin.id, token, isCurrent: always };
  const native = connectWechat();
  world.cashier.next = ['pay', 'pay'];

  const { id: packId, priceMinor, diamondAmount } = world.diamonds.packs[1]!;
  const recharge = openRechargeClient({ ...member, native, canTransact: always });
  expect(await recharge.start({ packId, priceMinor, diamondAmount })).toMatchObject({ state: 'credited' });

  const course = { ...world.courses.titled('第一卷胶片') };
  const open = { commerceReady: always, writesAllowed: always, onChange() {} };
  const purchase = openCourseCashPurchase({ ...member, ...open, course });
  const choice = (await purchase.reload()).choice!;
  const terms = { collectionScene: 'community_merchant', providerMode: 'wechat_partner' } as const;
  await purchase.client.begin({ ...choice, ...terms });
  const { review } = await purchase.client.preparePayment(choice);
  await purchase.client.confirmPayment(choice, review!);
  await purchase.refreshAfterPayment();
  expect(purchase.state().status).toBe('owned');

  const post = world.posts.titled('整理了读书会两年来读过的二十三本书');
  const bought = readPaidAttachments(postView(world, post, world.accounts.lin))!;
  const reading = { ...member, ...bought, request: apiRequest, openExternal: links.open };
  await createPaidAttachmentReader(reading).download(bought.attachments[0]!);
  expect(openedUrls).toHaveLength(1);

  const uri = addFile('a.txt', 'one');
  const file = { uri, fileName: 'a.txt', mimeType: 'text/plain', ...(await inspectFile(uri))! };
  const uploads = openPaidAttachmentUploads({ ...member, communityId: world.communities.reading.id });
  await uploads.start(file, () => {});
  expect(await uploads.prepareIds()).toHaveLength(1);
});
