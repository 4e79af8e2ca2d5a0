/*
 * Works out what a member may see, press and read about a paid post. The panel's own findings and
 * the page's facts go in; flags or a sentence come out, and nothing is stored between calls. The
 * journal's outcome has the greatest weight: a record blocks a new payment, and a revoked one
 * overrides a post that still says it is unlocked.
 */
import type { DiamondWallet } from '../../wallet/account/diamondWallet';
import type { PaidPostCapabilities, PaidPostOffer } from '../../wallet/paidPosts/paidPostReplies';
import type { PaidPostAttempt, PaidPostUnlockResult } from './createPendingPaidPost';

export type PaidPostOutcome = PaidPostUnlockResult['state'];

/** What the panel has found out itself. */
export interface PaidPostState {
  capabilities: PaidPostCapabilities | null;
  wallet: DiamondWallet | null;
  accountLoading: boolean;
  accountError: string;
  /** Null until the journal has been read. A failed operation counts as pending. */
  outcome: PaidPostOutcome | null;
  /** What the journal holds while the server has no receipt for it. */
  attempt: PaidPostAttempt | null;
  message: string;
  busy: boolean;
}

/** What the page tells the panel. */
export interface PaidPostFacts {
  offer: PaidPostOffer;
  verified: boolean;
  canDebit: boolean;
  domestic: boolean;
}

/** What the reader may see and do now. */
export function paidPostConditions(state: PaidPostState, facts: PaidPostFacts) {
  const { capabilities, wallet, outcome, attempt } = state;
  const { offer, verified, canDebit, domestic } = facts;
  // An equal balance is enough, and an unread wallet covers nothing. It takes either the current
  // offer or the recorded attempt, as their amounts may differ.
  const covers = ({ diamondAmount }: PaidPostAttempt) =>
    wallet !== null && wallet.availableDiamonds >= diamondAmount;
  const isAuthorised = verified && offer.unlocked && outcome !== 'revoked';
  // The strict comparisons make capabilities or a wallet not yet read count as closed.
  const isOpen =
    domestic && capabilities?.diamondPaymentsEnabled === true && wallet?.accountRestricted === false;
  // An unread journal (null) doesn't count as a record, but mayPay asks for idle, so nothing can
  // be bought before the journal is known.
  const hasRecord = outcome !== null && outcome !== 'idle';
  // An old attempt can go on only while the post still has the same offer, and the balance is
  // measured against the recorded amount.
  const offersContinue =
    outcome === 'pending' && canDebit && isOpen && attempt?.offerId === offer.offerId && covers(attempt);
  // An unverified post is neither authorised nor locked, so neither payment flag can be true until
  // it has been read again.
  const isLocked = verified && !isAuthorised;
  return {
    isAuthorised,
    hasRecord,
    offersContinue,
    offersRecharge: isOpen && !covers(offer) && !hasRecord,
    mayPay: isLocked && canDebit && isOpen && covers(offer) && outcome === 'idle',
    mayContinue: isLocked && offersContinue,
  };
}

/** Why the post is still locked. */
export function paidPostStatus(state: PaidPostState, { offer, canDebit, domestic }: PaidPostFacts): string {
  // The first reason that fits is given, so the order matters: a settled purchase comes before any
  // obstacle to paying. With an offer of 300, a balance of 300 gets the invitation to buy and 299
  // falls through to the shortage.
  const { capabilities, wallet, outcome } = state;
  if (outcome === 'paid') return '购买已确认，若正文未显示，请查询原支付记录。';
  if (outcome === 'revoked') return '原购买已撤销，请联系平台客服了解详情。';
  if (!domestic) return '此发行渠道尚未开放该支付方式。';
  if (!canDebit) return '当前内部包可核对真实余额与报价，真实扣钻尚未开放。';
  // Must stay above the lines that follow, which read fields of both objects.
  if (!wallet || !capabilities) return '账户信息尚未确认，请先重新读取账户。';
  if (wallet.accountRestricted) return '钻石账户暂被限制，请联系平台客服。';
  if (!capabilities.diamondPaymentsEnabled) return '此内容暂不支持钻石支付。';
  if (wallet.availableDiamonds >= offer.diamondAmount) return '确认购买成功后，才会获得阅读权限。';
  return '钻石余额不足，请到钻石账户核对充值能力。';
}

export function paidPostOutcomeMessage(outcome: PaidPostOutcome, refreshFailed: boolean): string {
  switch (outcome) {
    case 'paid':
      return refreshFailed
        ? '已确认购买结果，但内容或账户暂未刷新，请查询原支付记录，不要再次支付。'
        : '已确认购买结果，正在按最新查看权限显示内容。';
    case 'revoked':
      return '原购买已撤销，不再授予阅读权限，请勿重复支付。';
    case 'pending':
      return '暂时无法确认这次购买的结果，请刷新原订单查看，先不要重复支付。';
    case 'idle':
      // An empty string means there is nothing to tell: no record, and the refresh worked.
      return refreshFailed ? '内容或账户暂未刷新，请重新读取。' : '';
  }
}
