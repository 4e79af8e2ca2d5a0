import type { StagePlaces } from '../../scripts/stagePlaces';

export const places: StagePlaces = ({ accounts, communities }) => ({
  'growth-bindings': { at: 'growth', shows: '山野徒步社' },
  'growth-redeemed': { at: 'redemption', as: accounts.named('何其'), shows: '结果：优惠已应用' },
  'growth-codes': { at: 'redemption', open: true, shows: '已选 · 社群' },
  'growth-disable': {
    at: 'redemption',
    open: true,
    steps: ['查看此批次状态', '管理此兑换码'],
    shows: '分发所选兑换码',
  },
  'growth-contribute': { at: 'contributions', as: accounts.zhou, shows: '《河流记》共读期' },
  'growth-review': { at: 'contributions', open: true, steps: ['审核此贡献'], shows: '已选 · 通过' },
  'growth-own': {
    at: 'contributions',
    id: `mine:${communities.reading.id}`,
    open: true,
    shows: '主持第一次线上共读',
  },
  'growth-creation': { at: 'creationCodes', shows: '公开规则（不代表购买资格）' },
});
