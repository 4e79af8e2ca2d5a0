/*
 * Holds the withdrawals of earnings in two lists, the legacy ones and those of persons, each with
 * its own set of states. Both are seeded for one account by way of `earlierWithdrawal`. Tax and
 * payout aren't stored: the two view functions work them out from the amount at each reading. A
 * personal withdrawal moves on through steps put into `world.later`, which change the record in
 * place and tell its owner how it ended.
 */
import { idOf } from '../ids';
import { addToWorld, type World } from '../world';
import { DAY_MS, timeText } from './time';

export interface Withdrawal {
  id: string;
  withdrawalNo: string;
  userId: string;
  amountMinor: number;
  createdAt: string;
  paidAt: string | null;
}

/** From before persons and companies were paid in different ways. */
export interface LegacyWithdrawal extends Withdrawal {
  status: 'pending_review' | 'approved' | 'processing' | 'paid' | 'failed' | 'rejected';
}

export interface PersonalWithdrawal extends Withdrawal {
  state:
    | 'pending_review'
    | 'approved'
    | 'processing'
    | 'awaiting_confirmation'
    | 'paid'
    | 'paid_tax_review'
    | 'rejected';
  /**
   * Goes up by one with each move of the review, so a changed record can be told from the one read
   * before.
   */
  revision: number;
  reviewNote: string | null;
}

export function newWithdrawal(id: string, userId: string, amountMinor: number, time: number): Withdrawal {
  const createdAt = timeText(time);
  // The day is the UTC one. An id that begins with `ab12cd`, made on 2026-05-01, gives
  // `TX20260501AB12CD`.
  const withdrawalNo = `TX${createdAt.slice(0, 10).replaceAll('-', '')}${id.slice(0, 6).toUpperCase()}`;
  return { id, withdrawalNo, userId, amountMinor, createdAt, paidAt: null };
}

/**
 * The id is made from the amount, the user and the state, so two seeds that agree in all three
 * would share one.
 */
export function earlierWithdrawal(userId: string, yuan: number, time: number, state: string): Withdrawal {
  const withdrawal = newWithdrawal(
    idOf(`withdrawal of ${yuan} by ${userId} ${state}`),
    userId,
    yuan * 100,
    time,
  );
  // The prefix takes in `paid_tax_review` as well as `paid`. Both count as paid two days after the
  // request.
  return { ...withdrawal, paidAt: state.startsWith('paid') ? timeText(time + 2 * DAY_MS) : null };
}

const LEGACY: LegacyWithdrawal['status'][] = [
  'pending_review',
  'approved',
  'processing',
  'paid',
  'failed',
  'rejected',
];
const PERSONAL: [yuan: number, PersonalWithdrawal['state'], reviewNote?: string][] = [
  [120, 'processing'],
  [180, 'awaiting_confirmation'],
  [200, 'paid'],
  [160, 'rejected', '微信实名与认证姓名不一致，请核对后重新申请。'],
  [100, 'paid_tax_review'],
];

function createWithdrawals({ accounts: { lin }, startedAt }: World) {
  const daysAgo = (days: number) => startedAt - days * DAY_MS;
  // The first six show each status once, the other seven are paid. Amounts run from 300 to 600
  // yuan and ages from 150 to 366 days; the age grows with the index, which keeps the newest
  // first.
  const legacy = Array.from({ length: 13 }, (_, at): LegacyWithdrawal => {
    const status = LEGACY[at] ?? 'paid';
    return { ...earlierWithdrawal(lin.id, 300 + 25 * at, daysAgo(150 + 18 * at), status), status };
  });
  const personal = PERSONAL.map(([yuan, state, reviewNote = null], at): PersonalWithdrawal => ({
    ...earlierWithdrawal(lin.id, yuan, daysAgo(3 + 20 * at), state),
    state,
    revision: 3,
    reviewNote,
  }));
  return { legacy, personal };
}

/**
 * Rounded down to a whole minor unit: 3 percent of 12345 is 370.35, so 370.
 */
const shareOf = (amountMinor: number, percent: number) => Math.floor((amountMinor * percent) / 100);

export function legacyWithdrawalView(withdrawal: LegacyWithdrawal) {
  // For 300 yuan the amount is 30000: 900 of tax and the fee of 200 leave 28900.
  const [taxWithheldMinor, feeMinor] = [shareOf(withdrawal.amountMinor, 3), 200];
  return {
    ...withdrawal,
    taxWithheldMinor,
    feeMinor,
    netPayoutMinor: withdrawal.amountMinor - taxWithheldMinor - feeMinor,
  };
}

export function personalWithdrawalView(withdrawal: PersonalWithdrawal) {
  const { amountMinor, state } = withdrawal;
  // Tax is shown from approval on. 120 yuan in `processing` is 12000, with 360 withheld and 11640
  // paid out; while under review or rejected, the payout shown is the full amount.
  const isWithheld = state !== 'pending_review' && state !== 'rejected';
  const personalTaxMinor = isWithheld ? shareOf(amountMinor, 3) : 0;
  const withheldState =
    state === 'paid_tax_review' ? 'paid_pending_tax_correction' : 'withheld_pending_declaration';
  return {
    ...withdrawal,
    canConfirm: state === 'awaiting_confirmation',
    personalTaxMinor,
    otherTaxesMinor: 0,
    netPayoutMinor: amountMinor - personalTaxMinor,
    taxState: isWithheld ? withheldState : 'not_withheld',
  };
}

/**
 * The text only names the withdrawal; how it ended stands in the title.
 */
export function tellOfWithdrawal(world: World, { userId, withdrawalNo }: Withdrawal, title: string): void {
  const body = `申请编号 ${withdrawalNo}，可在“收益与提现记录”中查看。`;
  world.notifications.tell(userId, { category: 'earnings', title, body, action: { screen: 'account' } });
}

export function reviewPersonalWithdrawal(world: World, withdrawal: PersonalWithdrawal): void {
  // Changes the object itself, so the list that holds it shows the new state. The revision is read
  // at each move: from 1, approval makes it 2 and payment 3.
  const move = (next: Partial<PersonalWithdrawal>) =>
    Object.assign(withdrawal, next, { revision: withdrawal.revision + 1 });
  // Any verdict but `rejected` approves.
  world.later.add('personal withdrawal review', (verdict) => {
    if (verdict === 'rejected') {
      move({ state: 'rejected', reviewNote: '收款信息未能核实，请联系平台客服。' });
      return tellOfWithdrawal(world, withdrawal, '提现申请未通过');
    }
    move({ state: 'approved' });
    // Added only once the approval has happened, so a rejected withdrawal never gets a transfer.
    // The step goes from `approved` straight to `paid`.
    world.later.add('personal withdrawal transfer', () => {
      move({ state: 'paid', paidAt: world.timestamp() });
      tellOfWithdrawal(world, withdrawal, '提现已到账');
    });
  });
}

declare module '../world' {
  interface World {
    /** Newest first. */
    withdrawals: ReturnType<typeof createWithdrawals>;
  }
}

addToWorld('withdrawals', createWithdrawals);
