/*
 * Gives seven stops for a community's business records. The finance and resources pages come more
 * than once, told apart by a tap, the account or `open`, so the expected text must differ as well.
 */
import type { StagePlaces } from '../../scripts/stagePlaces';

export const places: StagePlaces = ({ accounts }) => ({
  'records-merchant': { at: 'merchant', shows: '当前社群商户申请' },
  'records-finance': { at: 'finance', shows: '平台服务费记录' },
  'records-workspace': { at: 'finance', steps: ['查看订单、退款与结算'], shows: '商家工作台' },
  'records-resources': { at: 'resources', shows: '当前版本：成长版' },
  'records-closed': { at: 'resources', as: accounts.zhou, shows: '社群业务记录' },
  'records-quote': {
    at: 'resources',
    open: true,
    steps: ['查看专业版钻石报价'],
    shows: '确认钻石购买年度方案',
  },
  'records-app-store': { at: 'bench/planPanel', open: true, shows: '社群年度方案与续费' },
});
