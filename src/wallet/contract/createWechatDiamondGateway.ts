/*
 * Puts a payment contract and the phone's WeChat behind one gateway, with the calls to both
 * wrapped in a check that the account is still current. Ordering and opening WeChat both pass
 * `requireAvailable` first. The two lookups skip it, so an earlier order can still be found on a
 * phone that can't pay.
 */
import { checkedBy } from '../../core/currentness/checkedBy';
import { ensure } from '../../core/ensure';
import {
  adaptWechatSdkAction,
  fundingCapability,
  type WechatNativePort,
  type WechatReturn,
} from '../../core/finance/wechatPay';
import type { DiamondOrders, DiamondPaymentContract, DiamondPaymentOrder } from './diamondPaymentContract';

export interface DiamondGateway extends DiamondOrders {
  openNative: (order: DiamondPaymentOrder) => Promise<WechatReturn>;
}

export interface GatewayContext {
  accountId: string;
  contract: DiamondPaymentContract;
  native: Pick<WechatNativePort, 'inspect' | 'open'>;
  isCurrent: () => boolean;
}

/** Pays a contract's orders in WeChat. Looking one up needs no WeChat. */
export function createWechatDiamondGateway(context: GatewayContext): DiamondGateway {
  const { accountId, contract, native, isCurrent } = context;
  const checked = checkedBy(() => ensure(isCurrent(), '账号已切换，原单保留'));

  // The capability is asked for before WeChat is inspected, so a refused account gets its own
  // message. The inspection is returned because `openNative` needs its binding.
  async function requireAvailable() {
    if (!fundingCapability(await checked(contract.capabilities), accountId, 'recharge')) {
      throw new Error('微信充值暂不可用，请稍后查看');
    }
    const inspection = await checked(native.inspect);
    if (!inspection.installed) throw new Error('未安装微信，请安装后再试；不会改用网页支付');
    if (!inspection.paymentSupported) {
      throw new Error('当前微信版本不支持 App 支付，请更新微信后再试；不会改用网页支付');
    }
    return inspection;
  }

  return {
    async create(quote, attemptId) {
      await requireAvailable();
      return checked(() => contract.create(quote, attemptId));
    },
    findOriginal: (record) => checked(() => contract.findOriginal(record)),
    queryOriginal: (record) => checked(() => contract.queryOriginal(record)),
    async openNative(order) {
      if (order.accountId !== accountId) throw new Error('支付单账户归属不匹配，已停止调起');
      const { binding } = await requireAvailable();
      const { action, quote } = await checked(() => contract.prepareOriginal(order));
      const request = adaptWechatSdkAction(action, binding, order, quote);
      // Anything but a cancel becomes `returned`, so that value is no proof of payment.
      return (await checked(() => native.open(request))) === 'cancelled' ? 'cancelled' : 'returned';
    },
  };
}
