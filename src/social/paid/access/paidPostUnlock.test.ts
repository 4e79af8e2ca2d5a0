import { expect, test } from 'vitest';

import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { postOnSale } from '../../../core/testing/postOnSale';
import { connectSandbox } from '../../../core/testing/sandbox';

async function open({ sandbox, account, token }: Life) {
  const { productId: postId, expectedOfferId: offerId } = postOnSale(sandbox).choice;
  const { openPaidPostUnlock } = await import('./openPaidPostUnlock');
  const yes = () => true;
  const client = openPaidPostUnlock({
    accountId: account.id,
    token,
    postId,
    offerId,
    current: yes,
    enabled: yes,
  });
  return {
    ...client,
    quote: () => client.quote(postId, offerId),
    recover: () => client.recover(postId, offerId),
  };
}

test.each([
  ['GET /posts/{id}', 'paidContent.diamondAmount', 9, '价格已变化，请重新确认'],
  ['GET /me/diamonds', 'availableDiamonds', 1, '钻石余额不足，请先充值'],
  ['GET /me/diamonds', 'userId', 'another', '钻石账户暂不可用'],
  ['GET /posts/paid-capabilities', 'diamondPaymentsEnabled', false, '当前内容尚未开放钻石解锁'],
])(
  'nothing is stored or sent when %s changes its %s after the question',
  async (route, change, to, sentence) => {
    const sandbox = connectSandbox();
    const client = await open({
      sandbox,
      account: sandbox.world.accounts.lin,
      token: await sandbox.signIn(),
    });
    const quote = await client.quote();
    sandbox.faults.once(route, { change, to });
    await expect(client.confirm(quote)).rejects.toThrow(sentence);
    expect(await client.hasPending()).toBe(false);
    expect(sandbox.sent('POST')).toEqual([]);
  },
);

test('killed anywhere, an unlock takes its diamonds once at most', () =>
  surviveCrashes({
    async write(life) {
      const client = await open(life);
      await client.confirm(await client.quote());
    },
    async restart(life) {
      const client = await open(life);
      const isProven = await client.recover().catch(() => null);
      if (isProven === null) return 'pending';
      if (isProven) return 'done';
      return bought(life.sandbox) > 0 ? 'done' : 'nothing';
    },
    effects: bought,
  }));

function bought(sandbox: Life['sandbox']): number {
  const { post } = postOnSale(sandbox);
  const { postPurchases, accounts } = sandbox.world;
  return postPurchases.filter(({ postId, userId }) => postId === post.id && userId === accounts.lin.id)
    .length;
}
