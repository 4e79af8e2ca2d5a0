/*
 * Derives a merchant's tax items, and the mappings from business types to them, out of one fixed
 * table. Nothing is stored: each call builds both lists again from the merchant and the state of
 * its capability.
 */
import { idOf } from '../ids';
import type { InvoiceSetup } from './invoiceSetup';

const ITEMS = [
  {
    businessType: 'course',
    goodsName: '非学历教育服务',
    taxCode: '3070201020000000000',
    taxRateBps: 300,
    status: 'approved',
  },
  {
    businessType: 'activity_registration',
    goodsName: '文化活动服务',
    taxCode: '3070101000000000000',
    taxRateBps: 600,
    status: 'approved',
  },
  {
    businessType: 'paid_post',
    goodsName: '信息内容服务',
    taxCode: '3040205000000000000',
    taxRateBps: 600,
    status: 'pending_review',
  },
  {
    businessType: 'resource_package',
    goodsName: '图书及文创用品',
    taxCode: '1060201010000000000',
    taxRateBps: 1300,
    status: 'suspended',
  },
];

/** The platform's staff enter a merchant's tax items once it's authorised to issue. */
export function taxItemsOf({ merchant, capability }: InvoiceSetup) {
  // Without an enabled capability, or with none at all, both lists are empty.
  const items = capability?.status === 'ENABLED' ? ITEMS : [];
  const merchantProfileId = merchant.id;
  // Both lists build the id here, so a mapping points at its item. Two rows with the same
  // `taxCode` would share one id.
  const taxItemId = (taxCode: string) => idOf(`tax item ${taxCode} of ${merchant.id}`);
  // A row in `pending_review` still gives an active item; just `suspended` makes it inactive.
  return {
    taxItems: items.map(({ goodsName, taxCode, taxRateBps, status }) => ({
      merchantProfileId,
      id: taxItemId(taxCode),
      goodsName,
      taxCode,
      taxRateBps,
      active: status !== 'suspended',
      effectiveFrom: merchant.openedAt,
      effectiveTo: null,
    })),
    mappings: items.map(({ businessType, taxCode, status }) => ({
      merchantProfileId,
      id: idOf(`mapping of ${businessType} for ${merchant.id}`),
      businessType,
      taxItemId: taxItemId(taxCode),
      status,
    })),
  };
}
