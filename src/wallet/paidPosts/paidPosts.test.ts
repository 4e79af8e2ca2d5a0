/*
 * Checks the readers of paid-post replies, the Android purchase client and the sentences shown for
 * its errors. The readers run on the literals at the top. The client runs against a signed-in
 * sandbox that `reader` sets up, where a test can plant a fault in a reply or flip `state` while a
 * purchase is under way. The purchase tests then look at what counts for the buyer: the balance,
 * the receipt and the number of POSTs sent.
 */
import { expect, test } from 'vitest';

import { apiRequest } from '../../core/api';
import { testReader } from '../../core/testing/replies';
import { connectSandbox } from '../../core/testing/sandbox';
import { createAndroidPaidPostClient } from './createAndroidPaidPostClient';
import { paidPostErrorMessage } from './paidPostErrorMessage';
import { readPaidPostCapabilities, readPaidPostOffer, readPaidPostReceipt } from './paidPostReplies';

const postId = '0b8f2c1e-7a53-4d0e-9c65-000000000001';
/**
 * Its hex letters are in upper case, unlike those of `postId`, so the readers also meet an id in
 * that form.
 */
const offerId = '0B8F2C1E-7A53-4D0E-9C65-000000000002';
const paidContent = { offerId, priceMinor: 3000, diamondAmount: 300, unlocked: true, protectedBody: '全文' };
const post = { id: postId, communityId: postId, paidContent };
const bought = { id: postId, postId, offerId, diamondAmount: 300, status: 'paid' };
const receipt = { ...bought, paidAt: '2026-03-07T06:00:00.000Z' };
/**
 * It still carries `protectedBody`, so a reader that merely passed the field on would show the
 * text of a locked post.
 */
const locked = { ...post, paidContent: { ...paidContent, unlocked: false } };

testReader('the offer of a post', readPaidPostOffer, post, { ...post, paidContent: null }, locked);
// A receipt is read against the post and offer it was asked for. `null` stands for no receipt yet,
// whereas `undefined` is refused as invalid data further down.
testReader('a receipt', (reply) => readPaidPostReceipt(reply, postId, offerId), receipt, null);
const capabilities = { diamondPaymentsEnabled: true, paymentsEnabled: false };
testReader('the capabilities of a community', readPaidPostCapabilities, capabilities);

test('a locked post keeps its text to itself, whatever the server sent', () => {
  expect(readPaidPostOffer(post)?.protectedBody).toBe('全文');
  expect(readPaidPostOffer(locked)?.protectedBody).toBeNull();
  expect(() => readPaidPostOffer({ ...post, paidContent: [] })).toThrow('付费图文数据无效');
  const free = { ...post, paidContent: { ...paidContent, diamondAmount: 0 } };
  expect(() => readPaidPostOffer(free)).toThrow('付费图文金额无效');
  expect(() => readPaidPostReceipt(undefined, postId, offerId)).toThrow('付费图文数据无效');
});

/**
 * Signs chen in and picks a paid post by somebody else. The client asks `state` through closures,
 * so a change to it counts at the client's next check, even within a purchase that has already
 * begun.
 */
async function reader() {
  const { world, sent, faults, signIn } = connectSandbox();
  const token = await signIn(world.accounts.chen);
  const paid = world.posts.all.find((one) => one.paid && one.authorId !== world.accounts.chen.id)!;
  const state = { current: true, mayDebit: true, expired: 0 };
  const client = createAndroidPaidPostClient({
    token,
    request: apiRequest,
    isCurrent: () => state.current,
    canDebit: () => state.mayDebit,
    onSessionExpired: () => (state.expired += 1),
  });
  const { offerId: offer, diamondAmount } = paid.paid!;
  // Repeated calls send the same key unless a test passes another, which is what makes the second
  // purchase below a repeat of the first.
  const buy = (key = 'k', amount = diamondAmount) => client.purchase(paid.id, offer, key, amount);
  // Counts the POSTs that were sent, so a refusal before the request leaves it at 0.
  const debits = () => sent('POST').length;
  const balance = () => world.diamonds.of(world.accounts.chen.id).availableDiamonds;
  return { world, faults, client, state, paid, offer, diamondAmount, buy, debits, balance };
}

test('a post is bought once, however often its key is sent', async () => {
  const { client, paid, offer, diamondAmount, buy, balance, faults } = await reader();
  const before = balance();
  expect(await client.capabilities(paid.communityId)).toMatchObject({ diamondPaymentsEnabled: true });
  expect(await client.receipt(paid.id, offer)).toBeNull();

  // The reply is lost after the server has done its work: the buyer sees a network error, yet the
  // receipt is there and the diamonds are gone.
  faults.once('POST /posts/{id}/diamond-purchase', { lost: 'after' });
  await expect(buy()).rejects.toMatchObject({ code: 'CLIENT_NETWORK_ERROR' });
  expect(await client.receipt(paid.id, offer)).toMatchObject({ diamondAmount, status: 'paid' });
  // The repeat is refused because the offer no longer stands as quoted. The balance below has gone
  // down by one `diamondAmount`, not two.
  await expect(buy()).rejects.toThrow('内容报价或授权已变化，请刷新后查询原记录');
  expect(balance()).toBe(before - diamondAmount);
});

test('no diamonds are asked for unless everything still holds', async () => {
  const { state, buy, debits, diamondAmount, faults } = await reader();
  // A key may not hold a dot, nor run to 129 characters.
  await expect(buy('a.b')).rejects.toThrow('这次购买记录有误，请返回原订单查看');
  await expect(buy('k'.repeat(129))).rejects.toThrow('这次购买记录有误，请返回原订单查看');
  // The amount that the buyer agreed to must equal the offer's, so being off by a single diamond
  // stops the purchase.
  await expect(buy('k', diamondAmount + 1)).rejects.toThrow('内容报价或授权已变化，请刷新后查询原记录');
  await expect(buy('k', 0)).rejects.toThrow('付费图文金额无效');

  const closed = '这项内容暂不支持钻石支付，请选择页面提供的其他方式';
  // The text 'true' isn't the boolean `true`, so the capability counts as closed.
  faults.once('GET /posts/paid-capabilities', { change: 'diamondPaymentsEnabled', to: 'true' });
  await expect(buy()).rejects.toThrow(closed);
  // Not awaited on purpose: the permission is withdrawn while the purchase is under way, which
  // shows that it's asked for again after the start. Withdrawn before the start, it gives the
  // other sentence below.
  const turnedOff = buy();
  state.mayDebit = false;
  await expect(turnedOff).rejects.toThrow(closed);
  await expect(buy()).rejects.toThrow('当前内部包仅核对报价，真实扣钻未开放');
  state.current = false;
  await expect(buy()).rejects.toThrow('登录状态已变化，请重新进入内容');
  expect(debits()).toBe(0);
});

test('a receipt of another amount is no receipt, and an ended session is reported', async () => {
  const { buy, faults, state, client, paid } = await reader();
  // The server answers with 1 diamond instead of the agreed amount, so the reply isn't accepted as
  // proof of this purchase.
  faults.once('POST /posts/{id}/diamond-purchase', { change: 'diamondAmount', to: 1 });
  await expect(buy()).rejects.toThrow('未取得一致的付费图文回执，请查询原记录');
  faults.once('GET /posts/paid-capabilities', { refuse: 401 });
  // Turns the rejection into a value, so that its sentence can be checked along with the count of
  // expired sessions.
  const refused = await client.capabilities(paid.communityId).catch((error: unknown) => error);
  expect(paidPostErrorMessage(refused)).toBe('登录已过期，请重新登录');
  expect(state.expired).toBe(1);
});

test('a failure shows the sentence of its status, never its own text', () => {
  const conflict = Object.assign(new Error('Conflict'), { status: 409 });
  expect(paidPostErrorMessage(conflict)).toBe('报价、资格或原记录已变化，请查询原记录；不会自动重新扣钻。');
  // An error without a status gets the general sentence, even when its own text is one that the
  // readers throw.
  expect(paidPostErrorMessage(new Error('付费图文金额无效'))).toBe(
    '暂时无法确认结果，请查询原记录；不会自动重新扣钻。',
  );
});
