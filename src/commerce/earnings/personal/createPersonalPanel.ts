import { createViewState } from '../../../core/createViewState';
import { createLatestRequest } from '../../../core/currentness/createLatestRequest';
import { isConfirmed } from '../../../core/isConfirmed';
import { mobileErrorMessage } from '../../../core/messages/mobileErrorMessage';
import { serverMoney } from '../../../core/money';
import { appLifecycle } from '../../../platform/appLifecycle';
import { isInForeground } from '../../../platform/foreground';
import type { CreatePersonalApplication, PersonalOriginal } from './createPersonalWithdrawalApplication';
import {
  personalApplicationAmount,
  personalApplicationTerminal,
  type PersonalWithdrawalEligibility,
} from './personalWithdrawal';

export interface PersonalPanelState extends PersonalOriginal {
  eligibility: PersonalWithdrawalEligibility | null;
  amountText: string;
  /** A read or a write is under way. */
  disabled: boolean;
  /** Both the application and the right to apply were read since the app last came to the front. */
  loaded: boolean;
  error: string;
}

export type PersonalPanel = ReturnType<typeof createPersonalPanel>;

/** One read, question or write at a time. Whatever runs when the app leaves is dropped, and read at the return. */
export function createPersonalPanel(createApplication: CreatePersonalApplication, onChanged: () => void) {
  const { getSnapshot, subscribe, change } = createViewState<PersonalPanelState>({
    journal: null,
    record: null,
    eligibility: null,
    amountText: '',
    disabled: true,
    loaded: false,
    error: '',
  });
  const work = createLatestRequest();
  let isOpen = false;
  let isBusy = false;
  let edits = 0;
  const isCurrent = () => isOpen && isInForeground();
  const application = createApplication(isCurrent);

  async function read(failure: string, error: string): Promise<void> {
    if (!isCurrent() || isBusy) return;
    isBusy = true;
    const signal = work.begin();
    change({ disabled: true, loaded: false, eligibility: null, error });
    try {
      const original = await application.load(signal);
      if (signal.aborted) return;
      change(original.journal ? { ...original, amountText: '' } : original);
      const eligibility = await application.eligibility(signal);
      if (!signal.aborted) change({ eligibility, loaded: true });
    } catch (cause) {
      if (!signal.aborted) change({ error: mobileErrorMessage(cause, failure) });
    }
    if (signal.aborted) return;
    isBusy = false;
    change({ disabled: false });
  }

  const refresh = () => void read('个人提现读取失败，请重新加载', '');
  const mayWrite = () => getSnapshot().loaded && !isBusy && isCurrent();

  async function confirm(ask: () => Promise<boolean>, write: (signal: AbortSignal) => Promise<unknown>) {
    isBusy = true;
    const signal = work.begin();
    const editsBefore = edits;
    const isAgreed = await ask();
    if (signal.aborted) return;
    if (!isAgreed || edits !== editsBefore) {
      isBusy = false;
      return;
    }
    change({ disabled: true, error: '' });
    let error = '';
    try {
      await write(signal);
      if (!signal.aborted) onChanged();
    } catch (cause) {
      error = mobileErrorMessage(cause, '结果暂未确认，原申请已保留，请重新加载核对');
    }
    if (signal.aborted) return;
    isBusy = false;
    await read('原申请读取失败，请重新加载', error);
  }

  function drop(): void {
    work.abort();
    isBusy = false;
  }

  function close(): void {
    isOpen = false;
    drop();
  }

  return {
    getSnapshot,
    subscribe,
    refresh,
    close,

    open() {
      isOpen = true;
      refresh();
      const stop = appLifecycle.onState((state) => {
        if (state === 'active') return refresh();
        drop();
        change({ loaded: false, disabled: false });
      });
      return () => {
        close();
        stop();
      };
    },

    typeAmount(amountText: string): void {
      edits += 1;
      change({ amountText });
    },

    apply(): void {
      if (!mayWrite()) return;
      const { amountText, eligibility, journal } = getSnapshot();
      const amountMinor = personalApplicationAmount(amountText);
      if (!eligibility?.eligible || amountMinor === null || journal) {
        return change({ error: '请核对个人认证、服务开放状态及税前申请金额' });
      }
      const question = `税前申请金额：${serverMoney(amountMinor)}。提交后等待管理员审核，审核通过不等于到账。`;
      void confirm(
        () => isConfirmed('确认个人提现申请', question, { text: '确认申请' }),
        (signal) => application.submit(amountMinor, true, signal),
      );
    },

    complete(): void {
      const { record } = getSnapshot();
      if (!mayWrite() || !record || !personalApplicationTerminal(record)) return;
      void confirm(
        () => isConfirmed('完成本单', '仅归档本机已结束的申请，不会发起新提现。', { text: '确认完成' }),
        (signal) => application.completeOriginal(true, signal),
      );
    },
  };
}
