/*
 * Takes an account's request to be deleted and reports how it stands. The request is stored by
 * account and its verdict left to `world.later`; only an approval wipes the account. The callback
 * changes the stored object itself, so a GET after the verdict shows the new status, while each
 * receipt is a copy.
 */
import { randomUUID } from 'node:crypto';

import { refuse, routes } from '../route';
import type { World } from '../world';
import type { AccountDeletion } from '../world/accountDeletions';
import { type Account, ownView } from '../world/accounts';
import { memberCount, ownedCommunities } from '../world/communities';

const receiptOf = (deletion: AccountDeletion) => ({
  ...deletion,
  retainedFinancialDataNotice: '订单、退款和发票记录将按法定期限保存，不再用于其他用途。',
});

/** The session that asked stays open, so that its phone can read the receipt. The number is free again. */
function erase(world: World, account: Account, token: string | null): void {
  const phone = ownView(account).phoneMasked;
  Object.assign(account, { phone, password: null, nickname: '已注销用户', bio: '', avatarUrl: null });
  for (const community of world.communities.of(account.id)) {
    community.members = community.members.filter(({ accountId }) => accountId !== account.id);
    // Counted after the account has been filtered out, so a community that loses its last member
    // here is suspended.
    if (memberCount(community) === 0) community.status = 'suspended';
  }
  world.sessions.closeAllOf(account, token);
}

export const accountDeletionRoutes = routes({
  'GET /me/account-deletion': ({ account }, world) => {
    const deletion = world.accountDeletions.byAccount.get(account.id);
    return deletion ? receiptOf(deletion) : null;
  },

  'POST /me/account-deletion': ({ account, token, body, headers }, world) => {
    if (!['android', 'ios'].includes(headers['x-ztv-client-platform'] ?? '')) {
      throw refuse(400, 'VALIDATION_ERROR', '缺少客户端平台');
    }
    if (body.confirmation !== 'DELETE') throw refuse(422, 'VALIDATION_ERROR', '请输入 DELETE 确认注销');
    const { byAccount } = world.accountDeletions;
    const earlier = byAccount.get(account.id);
    // Asking again returns the receipt of the first request, with no second verdict queued and the
    // ownership check below not run.
    if (earlier) return receiptOf(earlier);
    // An owner who is alone may go: a count of 1 passes, 2 is refused.
    if (ownedCommunities(world, account.id).some((community) => memberCount(community) > 1)) {
      throw refuse(409, 'ACCOUNT_DELETION_BLOCKED', '请先转让你创建的社群');
    }

    const deletion: AccountDeletion = {
      requestId: randomUUID(),
      status: 'processing',
      requestedAt: world.timestamp(),
      completedAt: null,
    };
    byAccount.set(account.id, deletion);
    world.later.add('account deletion', (verdict) => {
      deletion.status = verdict === 'approved' ? 'completed' : 'failed';
      if (verdict !== 'approved') return;
      deletion.completedAt = world.timestamp();
      erase(world, account, token);
    });
    return receiptOf(deletion);
  },
});
