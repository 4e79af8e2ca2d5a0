import { createHash } from 'node:crypto';

import { addToWorld, type World } from '../world';
import { type Payee, payeeOf, payeeView } from './payees';

export interface KycReceipt {
  userId: string;
  requestId: string;
  state: 'submitted' | 'cancelled';
  profileId: string | null;
  submittedAt: string | null;
  resolvedAt: string;
}

/** What an application says of the payee. */
export type KycParticulars = Pick<
  Payee,
  'type' | 'legalName' | 'taxIdentity' | 'payoutAccountMasked' | 'documents'
>;

export function kycContext(world: World, accountId: string) {
  const payee = payeeOf(world, accountId);
  const profile = payee && payeeView(payee);
  const profileToken = createHash('sha256')
    .update(JSON.stringify([accountId, profile]))
    .digest('hex');
  return { protocol: 'kyc-submission-v1', profile, profileToken };
}

/** A change takes effect only when it's approved. Until then, and after a rejection, the old particulars hold. */
export function reviewKyc(world: World, payee: Payee, particulars: KycParticulars): void {
  world.later.add('kyc review', (verdict) => {
    const isApproved = verdict === 'approved';
    if (isApproved) Object.assign(payee, particulars);
    if (!payee.changePending) payee.status = verdict;
    payee.changePending = false;
    payee.reviewedAt = world.timestamp();
    payee.rejectionReason = isApproved ? null : '证件照片不够清晰，请在光线充足处重新拍摄后提交。';
    world.notifications.tell(payee.userId, {
      category: 'earnings',
      title: isApproved ? '实名资料已审核通过' : '实名资料被退回',
      body: '可在“收益与提现”中查看。',
      action: { screen: 'account' },
    });
  });
}

declare module '../world' {
  interface World {
    kyc: {
      /** The object key of each material that was granted, by its reference. */
      materials: Map<string, string>;
      receipts: KycReceipt[];
    };
  }
}

addToWorld('kyc', () => ({ materials: new Map(), receipts: [] }));
