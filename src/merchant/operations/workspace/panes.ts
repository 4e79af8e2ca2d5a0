import type { MerchantFeeRow } from '../../records/merchantFee';
import type { MerchantFinanceDashboard } from '../../records/merchantFinanceDashboard';
import type { MerchantInvoiceRow } from '../../records/merchantInvoice';
import type { MerchantRefund } from '../../records/merchantRefund';
import type { MerchantOperationsClient } from '../createMerchantOperationsClient';

export const PAGE_SIZE = 10;
/** The summary's orders and settlements unfold by so many. */
export const LINES_AT_A_TIME = 10;

export const PANES = [
  { pane: 'summary', label: '财务概览' },
  { pane: 'refunds', label: '退款审核' },
  { pane: 'invoices', label: '开票处理' },
  { pane: 'fees', label: '平台服务费' },
  { pane: 'automatic', label: '自动开票' },
] as const;

export type Pane = (typeof PANES)[number]['pane'];

/** The ways in. `screen` is the route under which unsaved input is declared. */
export const MODES = {
  finance: { title: '财务与结算', firstPane: 'summary', screen: 'finance' },
  refunds: { title: '退款审核', firstPane: 'refunds', screen: 'refunds' },
  invoices: { title: '发票管理', firstPane: 'automatic', screen: 'finance' },
} as const;

export type MerchantMode = keyof typeof MODES;

export interface PaneContent {
  dashboard?: MerchantFinanceDashboard;
  refunds?: MerchantRefund[];
  /** The page's invoices, and then their adjustments. */
  invoices?: MerchantInvoiceRow[];
  fees?: MerchantFeeRow[];
  /** Of a pane with pages. Adjustments don't count. */
  total?: number;
}

export async function readPane(
  client: MerchantOperationsClient,
  pane: Pane,
  page: number,
  signal: AbortSignal,
): Promise<PaneContent> {
  switch (pane) {
    case 'summary':
      return { dashboard: await client.finance(signal) };
    case 'refunds': {
      const { items, total } = await client.refundPage(page, PAGE_SIZE, signal);
      return { refunds: items, total };
    }
    case 'invoices': {
      const { items, adjustments, total } = await client.invoicePage(page, PAGE_SIZE, signal);
      return { invoices: [...items, ...adjustments], total };
    }
    case 'fees': {
      const { items, total } = await client.fees(page, PAGE_SIZE, signal);
      return { fees: items, total };
    }
    case 'automatic':
      return {};
  }
}
