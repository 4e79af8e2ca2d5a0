/*
 * Gives the stops where a merchant decides on refunds and invoice requests. Labels that contain a
 * number are built from the world, so the steps keep matching when its data changes.
 */
import type { Places } from '../scripts/places';
import { waitingRefunds } from '../src/merchant/testing/ownerRefunds';

export const places: Places = (world) => {
  const { reading, choir } = world.communities;
  // The section follows the community's id after a bar, as in `7|refunds` for a community `7`.
  const refunds = { screen: 'management', id: `${reading.id}|refunds` } as const;
  const invoices = { screen: 'management', id: `${reading.id}|invoices` } as const;
  // The newest that can be approved, as only ten are listed at first.
  const application = world.invoices.all.find(
    ({ communityId, issuerType, status }) =>
      communityId === reading.id && issuerType === 'community_merchant' && status === 'requested',
  )!;
  // `decisions-refund` takes the first waiting refund and needs one to exist.
  // `decisions-invoices-none` leaves the reading community for the choir, whose list of requests
  // is empty.
  return {
    'decisions-refunds': { ...refunds, shows: /^待审第 1 页/ },
    'decisions-refund': {
      ...refunds,
      steps: [`核对退款 ${waitingRefunds(world)[0]!.refundNo}`, '指定金额'],
      shows: '批准金额（元）',
    },
    'decisions-invoices': { ...invoices, shows: '税目与业务映射' },
    'decisions-invoices-none': {
      screen: 'finance',
      id: choir.id,
      as: world.accounts.named('周指挥'),
      steps: ['打开自动开票工作区'],
      shows: '当前商户没有开票申请',
    },
    'decisions-invoice': {
      ...invoices,
      steps: [`查看申请 ${application.invoiceRequestNo}`, '文化活动服务 · 服务端税率 6.00%'],
      shows: '已选 · 文化活动服务 · 服务端税率 6.00%',
    },
  };
};
