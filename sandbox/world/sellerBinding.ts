import { createHash } from 'node:crypto';

import { PLATFORM_MERCHANT_ID } from '../../src/core/settings';
import { idOf } from '../ids';
import type { Community } from './communities';
import type { Merchant } from './merchants';
import { DAY_MS, timeText } from './time';

export const REVIEWER_ID = idOf('reviewer of invoice sellers');

/** The operating entity as it stands now. Another name or tax number gives another fingerprint. */
export const sellerOf = ({ id, communityId, legalName, taxNo }: Merchant) => ({
  merchantProfileId: id,
  communityId,
  legalName,
  taxpayerIdMasked: `${taxNo.slice(0, 4)}**********${taxNo.slice(-4)}`,
  collectingMerchantId: '1900000117',
  serviceProviderMerchantId: PLATFORM_MERCHANT_ID,
  invocationMode: 'SERVICE_PROVIDER_AUTHORIZED',
  fingerprint: createHash('sha256').update(`${id} ${legalName} ${taxNo}`).digest('hex'),
});

/** A merchant's request to be the seller on its invoices, as the server sends it. */
export interface SellerApplication {
  id: string;
  version: number;
  reviewStatus: 'PENDING_REVIEW' | 'APPROVED' | 'REJECTED';
  snapshot: ReturnType<typeof sellerOf>;
  submittedBy: string;
  submittedAt: string;
  reviewedBy: string | null;
  reviewedAt: string | null;
  reviewReason: string | null;
}

export const sellerApplication = (
  merchant: Merchant,
  version: number,
  submittedBy: string,
  now: number,
): SellerApplication => ({
  id: idOf(`seller application of ${merchant.id}`),
  version,
  reviewStatus: 'PENDING_REVIEW',
  snapshot: sellerOf(merchant),
  submittedBy,
  submittedAt: timeText(now),
  reviewedBy: null,
  reviewedAt: null,
  reviewReason: null,
});

/** An application that the owner made at this time, and that was approved on the next day. */
export function approvedBinding(merchant: Merchant, { members }: Community, at: number): SellerApplication {
  const owner = members.find(({ role }) => role === 'owner');
  return {
    ...sellerApplication(merchant, 2, owner?.accountId ?? REVIEWER_ID, at),
    reviewStatus: 'APPROVED',
    reviewedBy: REVIEWER_ID,
    reviewedAt: timeText(at + DAY_MS),
  };
}
