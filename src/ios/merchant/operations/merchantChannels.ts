import { ensure } from '../../../core/ensure';
import { record, stateValue } from '../../../core/finance/financialValues';
import { recordOf } from '../../../core/json';
import type { FinancialLineItem } from '../../finance/financialLineItem';
import { CHANNEL_MODES, CHANNEL_STATES, CHANNELS, PRODUCTS } from './merchantLabels';

const UNCONFIRMED = '渠道资料尚未确认，请重新读取';

function channelItem(route: unknown, place: number): FinancialLineItem {
  const { channel, mode, status, enabledProducts, splitAuthorized } = recordOf(route);
  ensure(Array.isArray(enabledProducts) && typeof splitAuthorized === 'boolean', UNCONFIRMED);
  return {
    id: String(place),
    title: stateValue(channel, CHANNELS),
    lines: [
      stateValue(mode, CHANNEL_MODES),
      `渠道状态：${stateValue(status, CHANNEL_STATES)}`,
      `收款方式：${enabledProducts.map((product) => stateValue(product, PRODUCTS)).join('、') || '未开放'}`,
      `分账授权：${splitAuthorized ? '平台已登记授权' : '尚未授权'}`,
    ],
  };
}

export function merchantChannels(value: unknown, communityId: string): FinancialLineItem[] {
  const { communityId: named, policy, routes } = record(value);
  const { productionFailClosed, providerApprovalIsAuthoritative } = record(policy);
  const isStrict = productionFailClosed === true && providerApprovalIsAuthoritative === true;
  ensure(named === communityId && Array.isArray(routes) && isStrict, UNCONFIRMED);
  return routes.map(channelItem);
}
