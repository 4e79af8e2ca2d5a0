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
  reviewedAt: string;
  /** The platform has barred the account from withdrawing. */
  isRestricted: boolean;
}

/** Whom companies make their invoices out to. */
export const PLATFORM_INVOICE_TITLE = { name: LEGAL_OPERATOR_NAME, taxIdentity: '91330100MA2ZTV0001' };

function createPayees({ accounts, startedAt }: World): Payee[] {
  const payee = (
    { id }: Account,
    type: Payee['type'],
    legalName: string,
    more: Partial<Payee> = {},
  ): Payee => ({
    id: idOf(`payee ${id}`),
    userId: id,
    type,
    status: 'approved',
    legalName,
    taxIdentity: '91330106MA2SHANYE8',
    payoutAccountMasked: type === 'personal' ? '微信零钱 ****0001' : '对公账户 ****6688',
    changePending: false,
    reviewedAt: timeText(startedAt - 400 * DAY_MS),
    isRestricted: false,
    ...more,
  });
  return [
    payee(accounts.lin, 'personal', '林小满'),
    payee(accounts.chen, 'company', '杭州山野户外文化有限公司'),
    payee(accounts.named('唐宁'), 'company', '上海一人咨询有限公司', { changePending: true }),
    payee(accounts.named('方姐种菜'), 'sole_proprietor', '方姐阳台园艺店', { isRestricted: true }),
    payee(accounts.named('石头哥'), 'personal', '石建国', { status: 'pending_review' }),
  ];
}

export const payeeOf = ({ payees }: World, accountId: string): Payee | null =>
  payees.find(({ userId }) => userId === accountId) ?? null;

export function payeeView({ id, userId, type, status, legalName, ...payee }: Payee) {
  const { payoutAccountMasked, changePending, reviewedAt } = payee;
  const legalNameMasked =
    type === 'personal' ? `${legalName[0]}**` : `${legalName.slice(0, 4)}****${legalName.slice(-2)}`;
  return { id, userId, type, status, legalNameMasked, payoutAccountMasked, changePending, reviewedAt };
}

declare module '../world' {
  interface World {
    payees: Payee[];
  }
}

addToWorld('payees', createPayees);
