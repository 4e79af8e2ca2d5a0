/*
 * Shows what a creator has earned and lets a person apply to withdraw it. acceptApplication holds
 * the checks that depend on the payee, the amount and the balance, and returns a base record that
 * the caller completes and stores. Personal applications are then passed to
 * reviewPersonalWithdrawal. Asking for an original uses the name of the POST route, so both
 * strings must match.
 */
import { randomUUID } from 'node:crypto';

import { isSafeInteger } from '../../src/core/json';
import { found, oncePerKey, originalOf, pageOf } from '../answers';
import { refuse, routes, type SandboxRequest } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { earningsOf } from '../world/earnings';
import { type Payee, payeeOf, payeeView } from '../world/payees';
import {
  legacyWithdrawalView,
  newWithdrawal,
  type PersonalWithdrawal,
  personalWithdrawalView,
  reviewPersonalWithdrawal,
  type Withdrawal,
} from '../world/withdrawals';

/**
 * Amounts are in fen, so the minimum of 10,000 is 100 yuan.
 */
export const WITHDRAWAL_TERMS = {
  enabled: true,
  currency: 'CNY',
  minimumMinor: 10_000,
  singleAdminReview: true,
};

// The app lets no larger amount out, and one that it keeps back blocks the member on that phone.
const PERSONAL_MAXIMUM = 20_000;

export const ownWithdrawals = <Kind extends Withdrawal>(all: Kind[], account: Account) =>
  all.filter(({ userId }) => userId === account.id);

export const foundWithdrawal = <Kind>(withdrawal: Kind | null | undefined) =>
  found(withdrawal, 'WITHDRAWAL_NOT_FOUND', '提现申请不存在');

/** Checks an application, and answers what both kinds of withdrawal have in common. */
export function acceptApplication(
  { account, body: { amountMinor } }: SandboxRequest<never, Account>,
  world: World,
  type: Payee['type'],
) {
  const payee = payeeOf(world, account.id);
  // A missing payee fails the first comparison, which makes the other reads possible. A pending
  // change or a restriction blocks even an approved payee.
  if (payee?.type !== type || payee.status !== 'approved' || payee.changePending || payee.isRestricted) {
    throw refuse(403, 'WITHDRAWAL_NOT_ALLOWED', '当前认证不可申请此类提现');
  }
  // Only the personal type has a maximum here; for another type the minimum and the balance are
  // the limits. A personal amount of 25,000 fails at this point, however much has been earned.
  if (
    !isSafeInteger(
      amountMinor,
      WITHDRAWAL_TERMS.minimumMinor,
      type === 'personal' ? PERSONAL_MAXIMUM : undefined,
    )
  ) {
    throw refuse(400, 'VALIDATION_ERROR', 'amountMinor 无效');
  }
  // The whole balance may be taken: 15,000 out of 15,000 passes. The comparison relies on the
  // check above having proved the amount a number.
  if (amountMinor > earningsOf(world, account.id).withdrawableMinor) {
    throw refuse(409, 'WITHDRAWABLE_INSUFFICIENT', '可提现余额不足');
  }
  // Nothing is stored yet, so the caller has to add the withdrawal to its own list.
  return { payee, withdrawal: newWithdrawal(randomUUID(), account.id, amountMinor, world.now()) };
}

/** What creators have earned, and how persons withdraw it. */
export const earningsRoutes = routes({
  'GET /me/earnings': ({ account }, world) => earningsOf(world, account.id),

  'GET /me/kyc': ({ account }, world) => {
    const payee = payeeOf(world, account.id);
    // Without a payee the empty value itself is the answer, not an error.
    return payee && payeeView(payee);
  },

  'GET /me/withdrawals/page': (request, { withdrawals }) =>
    pageOf(request, ownWithdrawals(withdrawals.legacy, request.account), legacyWithdrawalView),

  'GET /me/personal-withdrawals/capabilities': () => ({
    ...WITHDRAWAL_TERMS,
    maximumMinor: PERSONAL_MAXIMUM,
    payoutMethod: 'personal_wechat',
    nativeEnabled: false,
  }),

  'GET /me/personal-withdrawals': ({ account }, { withdrawals }) =>
    ownWithdrawals(withdrawals.personal, account).slice(0, 50).map(personalWithdrawalView),

  'GET /me/personal-withdrawals/{id}': ({ account, params }, { withdrawals }) =>
    personalWithdrawalView(
      foundWithdrawal(ownWithdrawals(withdrawals.personal, account).find(({ id }) => id === params.id)),
    ),

  'POST /me/personal-withdrawals': (request, world) =>
    personalWithdrawalView(
      oncePerKey(request, world, () => {
        // The checks sit inside the callback, so they run only when oncePerKey calls it, and a
        // refusal throws before anything is stored.
        const { withdrawal } = acceptApplication(request, world, 'personal');
        const made: PersonalWithdrawal = {
          ...withdrawal,
          state: 'pending_review',
          revision: 1,
          reviewNote: null,
        };
        // New entries go to the front because the plain list route shows just the first 50. The
        // review gets the same object that is stored here, so changes it makes are visible to the
        // other routes.
        world.withdrawals.personal.unshift(made);
        reviewPersonalWithdrawal(world, made);
        return made;
      }),
    ),

  'POST /me/personal-withdrawals/query-original': (request, world) =>
    personalWithdrawalView(
      foundWithdrawal(originalOf<PersonalWithdrawal>(request, world, 'POST /me/personal-withdrawals')),
    ),
});
