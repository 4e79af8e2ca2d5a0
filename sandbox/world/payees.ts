/*
 * Seeds payees in the various states of the platform's check and prepares them for display. Each
 * seed starts as an approved payee, and overrides then turn some into pending, rejected,
 * restricted or changing ones. `payeeOf` finds an account's payee in the world, and `payeeView`
 * masks it before it goes out.
 */
import { LEGAL_OPERATOR_NAME } from '../../src/auth/legal/legalBundleFacts';
import { idOf } from '../ids';
import { addToWorld, type World } from '../world';
import type { Account } from './accounts';
import { DAY_MS, timeText } from './time';

/** Who is paid a member's earnings, as the platform has checked it. */
export interface Payee {
  id: string;
  userId: string;
  type: 'personal' | 'company' | 'sole_proprietor';
  status: 'draft' | 'pending_review' | 'approved' | 'rejected';
  legalName: string;
  taxIdentity: string;
  payoutAccountMasked: string;
  changePending: boolean;
  submittedAt: string;
  /**
   * Null while the payee waits for its review.
   */
  reviewedAt: string | null;
  documents: Record<'identityFront' | 'identityBack' | 'businessLicense' | 'payoutProof', boolean>;
  rejectionReason: string | null;
  changeReason: string | null;
  /** The platform has barred the account from withdrawing. */
  isRestricted: boolean;
}

/** Whom companies make their invoices out to. */
export const PLATFORM_INVOICE_TITLE = { name: LEGAL_OPERATOR_NAME, taxIdentity: '91330100MA2ZTV0001' };

/** A payee whom the platform has approved long before `now`. */
export function approvedPayee({ id }: Account, type: Payee['type'], legalName: string, now: number): Payee {
  // Both times count back from `now`: submitted 402 days before, reviewed two days later. The
  // documents follow the type: a personal payee has no business licence, and only a company has a
  // payout proof.
  return {
    id: idOf(`payee ${id}`),
    userId: id,
    type,
    status: 'approved',
    legalName,
    taxIdentity: '91330106MA2SHANYE8',
    payoutAccountMasked: type === 'personal' ? '微信零钱 ****0001' : '对公账户 ****6688',
    changePending: false,
    submittedAt: timeText(now - 402 * DAY_MS),
    reviewedAt: timeText(now - 400 * DAY_MS),
    documents: {
      identityFront: true,
      identityBack: true,
      businessLicense: type !== 'personal',
      payoutProof: type === 'company',
    },
    rejectionReason: null,
    changeReason: null,
    isRestricted: false,
  };
}

function createPayees({ accounts, startedAt }: World): Payee[] {
  // `more` is spread last so that it wins over the approved defaults. A pending payee therefore
  // has to clear `reviewedAt` itself, or it would keep the review date from 400 days ago.
  const payee = (account: Account, type: Payee['type'], legalName: string, more: Partial<Payee> = {}) => ({
    ...approvedPayee(account, type, legalName, startedAt),
    ...more,
  });
  return [
    payee(accounts.lin, 'personal', '林小满'),
    payee(accounts.chen, 'company', '杭州山野户外文化有限公司'),
    payee(accounts.named('唐宁'), 'company', '上海一人咨询有限公司', {
      changePending: true,
      changeReason: '公司迁址，对公账户随之更换了开户行。',
    }),
    payee(accounts.named('方姐种菜'), 'sole_proprietor', '方姐阳台园艺店', { isRestricted: true }),
    payee(accounts.named('石头哥'), 'personal', '石建国', { status: 'pending_review', reviewedAt: null }),
    payee(accounts.named('暗房老徐'), 'personal', '徐向东'),
    payee(accounts.named('阿福师傅'), 'sole_proprietor', '成都阿福家常菜馆', {
      status: 'rejected',
      rejectionReason: '营业执照的照片反光，看不清统一社会信用代码，请重新拍摄。',
    }),
  ];
}

/**
 * An account without a payee gives null, so callers must handle members who never registered one.
 */
export const payeeOf = ({ payees }: World, accountId: string): Payee | null =>
  payees.find(({ userId }) => userId === accountId) ?? null;

/**
 * Naming the three fields here keeps them out of the rest object, and so out of the answer. A
 * field added to `Payee` is shown unless it is named here too.
 */
export function payeeView({ legalName, taxIdentity: _, isRestricted: __, ...payee }: Payee) {
  // A personal name keeps its first character. Others keep the first four and the last two:
  // 成都阿福家常菜馆 becomes 成都阿福****菜馆.
  const legalNameMasked =
    payee.type === 'personal' ? `${legalName[0]}**` : `${legalName.slice(0, 4)}****${legalName.slice(-2)}`;
  return { ...payee, legalNameMasked };
}

declare module '../world' {
  interface World {
    payees: Payee[];
  }
}

addToWorld('payees', createPayees);
