/*
 * Keeps one member's list, of refunds or of invoices, as view state: pages come through the read
 * client, are merged by id and are revealed in steps of PAGE_SIZE. open() starts the first read
 * and then follows the app's state, and the function it returns ends both. Reads share one
 * createLatestRequest, and load leaves the state alone once its signal has aborted, so a late
 * reply can't refill a list that was emptied meanwhile.
 */
import { createViewState } from '../../core/createViewState';
import { createLatestRequest } from '../../core/currentness/createLatestRequest';
import { mergePageById, PAGE_SIZE } from '../../core/paging/pages';
import { fieldsOf, isAccessRefusal } from '../../core/request/apiError';
import { androidRequestErrorMessage } from '../../core/request/errorMessages';
import type { AfterSalesKind } from '../../navigation/afterSalesTarget';
import { appLifecycle } from '../../platform/appLifecycle';
import { isInForeground } from '../../platform/foreground';
import { invoicesDenied, type AfterSalesRecord } from './afterSalesRecord';
import type { AfterSalesReadClient } from './createAndroidAfterSalesReadClient';

interface HistoryState {
  items: AfterSalesRecord[];
  total: number;
  page: number;
  /** How many of the items are shown. */
  visible: number;
  /** The refund whose amounts are open. */
  openId: string | null;
  busy: boolean;
  error: string;
}

const EMPTY = { items: [], total: 0, page: 0, visible: PAGE_SIZE, openId: null };
const PATHS = { refunds: '/refunds/mine/page', invoices: '/invoices/me' };

/** The list of a member's refunds or invoices. It holds nothing while the app is in the background. */
export function createAfterSalesHistory(client: AfterSalesReadClient, mode: AfterSalesKind) {
  const { getSnapshot, subscribe, change } = createViewState<HistoryState>({
    ...EMPTY,
    busy: true,
    error: '',
  });
  const reading = createLatestRequest();

  async function load(isReset: boolean): Promise<void> {
    const signal = reading.begin();
    change({ ...(isReset && EMPTY), busy: true, error: '' });
    // Must come after the change above: on a reset, page is 0 again by now, so page 1 is asked
    // for. A read that fails without an access refusal leaves page as it was, and the next one
    // asks for the same page.
    const before = getSnapshot();
    const page = before.page + 1;
    try {
      const { items: fresh, total } = await client.page(mode, page, PAGE_SIZE, signal);
      if (signal.aborted) return;
      const items = mergePageById(before.items, fresh, ({ id }) => id);
      // With 40 records held and a total of 45, an empty next page means the other 5 can't be
      // reached, which is an error and not the end of the list. A total of 38 would be refused
      // too.
      const endedEarly = !isReset && fresh.length === 0 && total > items.length;
      if (total < items.length || endedEarly) throw new Error('记录已变化，请刷新核对');
      change({ items, total, page, visible: isReset ? PAGE_SIZE : before.visible + PAGE_SIZE, busy: false });
    } catch (failure) {
      if (signal.aborted) return;
      const { status, code } = fieldsOf(failure);
      const fallback = '记录暂时无法核对，请重新加载；不会提交新的申请。';
      const error = androidRequestErrorMessage({ path: PATHS[mode], method: 'GET', status, code, fallback });
      change({ ...(isAccessRefusal(failure) && EMPTY), busy: false, error });
    }
  }

  const refresh = () => void load(true);

  return {
    getSnapshot,
    subscribe,
    refresh,

    open(): () => void {
      refresh();
      let wasInFront = isInForeground();
      const stop = appLifecycle.onState((state) => {
        if (state !== 'active') {
          reading.abort();
          // busy stays true although no read is running, which keeps loadMore from starting one.
          // The next 'active' state finds wasInFront false and reads from page 1.
          change({ ...EMPTY, busy: true });
        } else if (!wasInFront) refresh();
        wasInFront = state === 'active';
      });
      return () => {
        stop();
        reading.abort();
      };
    },

    loadMore: (): void => {
      const { items, visible, busy } = getSnapshot();
      // Records already held are revealed before anything is requested. Invoices depend on this,
      // as page 1 brings them all.
      if (visible < items.length) change({ visible: visible + PAGE_SIZE });
      else if (!busy) void load(false);
    },

    toggleAmounts: (id: string): void => change({ openId: getSnapshot().openId === id ? null : id }),

    /** The server has refused an invoice's document, so the invoices go too. */
    deny: (status: number): void => {
      reading.abort();
      const error = invoicesDenied(status);
      change({ ...EMPTY, busy: false, error });
    },
  };
}
