import type { StagePlaces } from '../../scripts/stagePlaces';
import { storedHostedPayment } from '../../src/ios/testing/unpaidHostedOrder';

export const places: StagePlaces = (world) => ({
  checkout: {
    at: 'bench/checkout',
    open: true,
    steps: ['retryPendingProviderPayment'],
    shows: '当前没有待核验的微信/支付宝订单',
  },
  'checkout-failed': {
    at: 'bench/checkout',
    open: true,
    stored: storedHostedPayment(world, 'gone'),
    shows: '内容可能已移除，请刷新后重新打开',
  },
  'checkout-join': { at: 'bench/acceptance-join', id: world.communities.solo.id, shows: '模拟加入' },
});
