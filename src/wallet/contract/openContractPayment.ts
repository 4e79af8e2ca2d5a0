/*
 * Builds a member's pending payment from the WeChat gateway, secure storage, a uuid source for
 * attempts and the currentness check, then hands it to the recovery coordinator. Gateway and
 * payment share one account and one `isCurrent`.
 */
import type { RechargeQuote } from '../../core/finance/funding';
import { uuid } from '../../core/ids';
import { securePaymentStorage } from '../../core/session/sessionStorage';
import { coordinateAndroidPaymentRecovery } from '../recharge/recovery/paymentRecovery';
import { createPendingDiamondPayment, type PendingDiamondPayment } from './createPendingDiamondPayment';
import { createWechatDiamondGateway, type GatewayContext } from './createWechatDiamondGateway';

/**
 * The recharge hook validates quotes against this same value, so changing it affects both records
 * and quotes.
 */
export const DOMESTIC = 'android_domestic';

/** A member's payments through a contract, on this phone's storage. */
export const openContractPayment = (context: GatewayContext) =>
  coordinateAndroidPaymentRecovery<RechargeQuote, PendingDiamondPayment>(
    createPendingDiamondPayment({
      accountId: context.accountId,
      distribution: DOMESTIC,
      storage: securePaymentStorage,
      gateway: createWechatDiamondGateway(context),
      newAttemptId: uuid,
      isAccountCurrent: context.isCurrent,
    }),
  );
