import type { GrowthReadLevel } from '../growthReadAccess';

interface GrowthList {
  label: string;
  level: GrowthReadLevel;
  /** `{c}` stands for the community's own path, `{parent}` for the period or the batch. */
  path: string;
}

export const GROWTH_LISTS = {
  promoters: { label: '推广员', level: 'owner', path: '{c}/growth/promoters/page' },
  bindings: { label: '我的绑定', level: 'account', path: '/growth/me/bindings/page' },
  orders: { label: '直接成交', level: 'account', path: '/growth/me/promotion-orders/page' },
  periods: { label: '公开周期', level: 'community', path: '{c}/growth/contribution/periods/page' },
  events: { label: '贡献记录', level: 'community', path: '{c}/growth/contribution/events/page' },
  personalEvents: {
    label: '本人贡献记录',
    level: 'account',
    path: '{c}/growth/contribution/events/mine/page',
  },
  rewards: {
    label: '奖励记录',
    level: 'community',
    path: '{c}/growth/contribution/periods/{parent}/rewards/page',
  },
  creationCodes: { label: '已购创建码', level: 'account', path: '/creation-codes/mine/page' },
  batches: { label: '兑换码批次', level: 'growth', path: '{c}/redemption-codes/batches/page' },
  codes: { label: '兑换码列表', level: 'growth', path: '{c}/redemption-codes/batches/{parent}/codes/page' },
  redemptions: { label: '核销记录', level: 'export', path: '{c}/redemption-codes/records/page' },
} satisfies Record<string, GrowthList>;

export type GrowthListKind = keyof typeof GROWTH_LISTS;
