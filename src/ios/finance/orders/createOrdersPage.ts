import { createViewState } from '../../../core/createViewState';
import { createLatestRequest } from '../../../core/currentness/createLatestRequest';
import { recordOf } from '../../../core/json';
import { mobileErrorMessage } from '../../../core/messages/mobileErrorMessage';
import { typedYuan } from '../../../core/money';
import { normalizePage, withPageParams } from '../../../core/paging/pages';
import type { ApiRequest } from '../../../core/request/apiClient';
import { textOf } from '../../../core/text';
import { parseUrl } from '../../../core/url';
import { links } from '../../../platform/links';
import { orderPath } from '../invoices/customerInvoiceClient';
import { typedHundredths } from '../plainValues';
import { isPaid, readShownInvoice, readShownOrder, type ShownInvoice, type ShownOrder } from './orderRecords';

export interface OrderForms {
  refundOpen: boolean;
  amount: string;
  reason: string;
  evidence: string;
  titleType: 'individual' | 'organization';
  purchaserName: string;
  taxNo: string;
  email: string;
}

export interface OrdersState extends OrderForms {
  invoices: ShownInvoice[];
  /** Null while the list shows. */
  detail: ShownOrder | null;
  message: string;
  detailLoading: boolean;
  refundSending: boolean;
  invoiceSending: boolean;
}

export type OrdersPage = ReturnType<typeof createOrdersPage>;

interface OrdersPageOptions {
  token: string;
  request: ApiRequest;
  refreshList: () => void;
}

/** The fen that the refund form asks for; null while it can't be sent. */
export function requestedRefund({ detail, amount, reason }: OrdersState): number | null {
  if (!detail || detail.subjectType === 'creation_code' || !isPaid(detail) || !reason.trim()) return null;
  return typedHundredths(amount, detail.refundableRemainingMinor);
}

export function canRequestInvoice({ detail, purchaserName, titleType, taxNo }: OrdersState): boolean {
  const hasTitle = purchaserName.trim() !== '' && (titleType === 'individual' || taxNo.trim() !== '');
  return detail !== null && isPaid(detail) && hasTitle;
}

const evidenceIn = (text: string) =>
  text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean)
    .slice(0, 20)
    .map((url) => ({ type: 'url', url }));

/** The open order with its two forms. Their writes have neither journal nor key, and are sent at most once. */
export function createOrdersPage({ token, request, refreshList }: OrdersPageOptions) {
  const { getSnapshot, subscribe, change } = createViewState<OrdersState>({
    invoices: [],
    detail: null,
    message: '',
    detailLoading: false,
    refundSending: false,
    invoiceSending: false,
    refundOpen: false,
    amount: '',
    reason: '',
    evidence: '',
    titleType: 'individual',
    purchaserName: '',
    taxNo: '',
    email: '',
  });
  const invoicesRead = createLatestRequest();
  const orderRead = createLatestRequest();
  const post = (path: string, body: object) =>
    request(path, { method: 'POST', body: JSON.stringify(body) }, token);
  const tell = (error: unknown, label: string) => change({ message: mobileErrorMessage(error, label) });

  async function readInvoices(): Promise<void> {
    const signal = invoicesRead.begin();
    try {
      const reply = await request(withPageParams('/invoices/me', 1, 50), { signal }, token);
      if (!signal.aborted) change({ invoices: normalizePage(reply, 1, 50).items.map(readShownInvoice) });
    } catch (error) {
      if (!signal.aborted) tell(error, '发票读取失败');
    }
  }

  function load(): Promise<void> {
    change({ message: '' });
    refreshList();
    return readInvoices();
  }

  async function openOrder(id: string): Promise<void> {
    const signal = orderRead.begin();
    change({ detailLoading: true, message: '' });
    try {
      const detail = readShownOrder(await request(orderPath(id), { signal }, token));
      const amount = typedYuan(detail.refundableRemainingMinor ?? 0);
      if (!signal.aborted) change({ detail, refundOpen: false, amount, reason: '', evidence: '' });
    } catch (error) {
      if (!signal.aborted) tell(error, '订单详情读取失败');
    }
    if (!signal.aborted) change({ detailLoading: false });
  }

  async function submitRefund(): Promise<void> {
    const { detail, refundSending, reason, evidence } = getSnapshot();
    const requestedMinor = requestedRefund(getSnapshot());
    if (!detail || refundSending || requestedMinor === null) return;
    change({ refundSending: true, message: '' });
    try {
      const body = { requestedMinor, reason, evidence: evidenceIn(evidence) };
      const refundNo = textOf(recordOf(await post(`${orderPath(detail.id)}/refunds`, body)).refundNo);
      // The member may have gone on to another order, whose form isn't this request's to empty.
      if (getSnapshot().detail?.id === detail.id) {
        change({ reason: '', evidence: '' });
        await openOrder(detail.id);
      }
      await load();
      const outcome =
        detail.subjectType === 'resource_package'
          ? '已进入平台直接审核'
          : '已提交；社群主可全额、部分同意或拒绝';
      change({ message: `退款申请 ${refundNo} ${outcome}` });
    } catch (error) {
      tell(error, '退款申请失败');
    }
    change({ refundSending: false });
  }

  async function submitInvoice(): Promise<void> {
    const { detail, invoiceSending, titleType, purchaserName, taxNo, email } = getSnapshot();
    if (!detail || invoiceSending) return;
    change({ invoiceSending: true, message: '' });
    try {
      const body = {
        titleType,
        purchaserName: purchaserName.trim(),
        purchaserTaxNo: taxNo.trim() || undefined,
        deliveryEmail: email.trim() || undefined,
      };
      const invoice = readShownInvoice(await post(`/invoices${orderPath(detail.id)}`, body));
      change({
        invoices: [invoice, ...getSnapshot().invoices.filter(({ id }) => id !== invoice.id)],
        message: '发票申请已提交给订单实际经营主体；退款成功后系统会自动生成红字调整待办。',
      });
    } catch (error) {
      tell(error, '发票申请失败');
    }
    change({ invoiceSending: false });
  }

  /** The reference is the server's word, so only a plain HTTPS address is handed to the system. */
  async function openInvoiceFile(reference: string): Promise<void> {
    const url = parseUrl(reference);
    const refuse = () => change({ message: '电子发票地址暂时无法打开，请稍后重试或联系开票方。' });
    if (url?.protocol !== 'https:' || url.username || url.password) return refuse();
    await links.open(url.href).catch(refuse);
  }

  return {
    getSnapshot,
    subscribe,
    open(): () => void {
      void readInvoices();
      return () => {
        invoicesRead.abort();
        orderRead.abort();
      };
    },
    load,
    openOrder,
    closeOrder: (): void => {
      orderRead.abort();
      change({ detail: null, detailLoading: false, message: '' });
    },
    edit: (changes: Partial<OrderForms>) => change(changes),
    submitRefund,
    submitInvoice,
    openInvoiceFile,
  };
}
