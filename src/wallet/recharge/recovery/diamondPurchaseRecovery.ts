import { isDateTime } from '../../../core/dateTime';
import { isRequestKey } from '../../../core/ids';
import { isOneOf } from '../../../core/json';
import { createOriginalLookup, type OriginalLookupContext } from '../../originalLookup';
import {
  checkRechargeSelection,
  rechargeId,
  rechargeRecord,
  type RechargeSelection,
} from '../rechargeCatalogue';
import { domesticRechargeRoute, RECHARGE_STATUSES, type RechargeStatus } from '../rechargeReplies';

export class DiamondPurchaseRecoveryError extends Error {
  constructor() {
    super('这笔充值暂时无法核对，请保留记录，不要重复充值。');
    this.name = 'DiamondPurchaseRecoveryError';
  }
}

/** The purchase to look for, as it was asked for. */
export interface DiamondPurchaseQuestion {
  idempotencyKey: string;
  selection: RechargeSelection;
  knownPurchaseId?: string;
}

export interface OriginalDiamondPurchase {
  id: string;
  packId: string;
  clientPlatform: 'android';
  channel: 'wechat';
  status: RechargeStatus;
  amountMinor: number;
  diamondAmount: number;
  createdAt: string;
}

export type DiamondPurchaseLookup =
  | { status: 'found'; purchase: OriginalDiamondPurchase; canCreateNewPurchase: false }
  | { status: 'not_found' | 'unavailable'; purchase: null; canCreateNewPurchase: false };

const QUESTION_FIELDS = ['idempotencyKey', 'selection', 'knownPurchaseId'];

export type DiamondPurchaseRecovery = ReturnType<typeof createAndroidDiamondPurchaseRecovery>;

/** Finds the purchase of a recharge whose answer never came. */
export function createAndroidDiamondPurchaseRecovery(context: OriginalLookupContext) {
  const failure = () => new DiamondPurchaseRecoveryError();
  const none = { purchase: null, canCreateNewPurchase: false } as const;

  return createOriginalLookup<DiamondPurchaseQuestion, DiamondPurchaseLookup>(context, {
    check(question) {
      const { idempotencyKey, selection, knownPurchaseId } = question;
      const known = Object.keys(question).every((field) => QUESTION_FIELDS.includes(field));
      if (context.distribution !== 'domestic' || !known || !isRequestKey(idempotencyKey)) throw failure();
      rechargeId(context.accountId);
      checkRechargeSelection(selection);
      if (knownPurchaseId !== undefined) rechargeId(knownPurchaseId);
    },
    async answer({ idempotencyKey, selection, knownPurchaseId }, ask) {
      const { packId, amountMinor, priceMinor, diamondAmount } = selection;
      const { status, purchase } = await ask('/me/diamonds/purchases/recovery', {
        idempotencyKey,
        packId,
        ...domesticRechargeRoute,
        amountMinor: amountMinor?.toString(),
      });
      if (status === 'not_found' && purchase === null) return { status, ...none };
      if (status !== 'found') throw failure();

      const found = rechargeRecord(purchase);
      const id = rechargeId(found.id);
      const { status: purchaseStatus, createdAt } = found;
      if (
        id !== (knownPurchaseId ?? id) ||
        found.packId !== packId ||
        found.clientPlatform !== 'android' ||
        found.channel !== 'wechat' ||
        found.amountMinor !== priceMinor ||
        found.diamondAmount !== diamondAmount ||
        !isOneOf(RECHARGE_STATUSES, purchaseStatus) ||
        !isDateTime(createdAt)
      ) {
        throw failure();
      }
      return {
        status,
        purchase: {
          id,
          packId,
          clientPlatform: 'android',
          channel: 'wechat',
          status: purchaseStatus,
          amountMinor: priceMinor,
          diamondAmount,
          createdAt,
        },
        canCreateNewPurchase: false,
      };
    },
    unavailable: { status: 'unavailable', ...none },
    canCreate: 'canCreateNewPurchase',
    failure,
  });
}
