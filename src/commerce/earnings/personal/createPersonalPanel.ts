import { createPageWork } from '../../../core/currentness/createPageWork';
import { isConfirmed } from '../../../core/isConfirmed';
import { mobileErrorMessage } from '../../../core/messages/mobileErrorMessage';
import { serverMoney } from '../../../core/money';
import type { CreatePersonalApplication, PersonalOriginal } from './createPersonalWithdrawalApplication';
import {
  personalApplicationAmount,
  personalApplicationTerminal,
  type PersonalWithdrawalEligibility,
} from './personalWithdrawal';

interface PersonalPanelState extends PersonalOriginal {
  eligibility: PersonalWithdrawalEligibility | null;
  amountText: string;
  /** Both the application and the right to apply were read since the app last came to the front. */
  loaded: boolean;
}

export type PersonalPanel = ReturnType<typeof createPersonalPanel>;

const unread = { loaded: false, eligibility: null };
const labelled = (label: string) => (error: unknown) => mobileErrorMessage(error, label);

/** One read, question or write at a time. Whatever runs when the app leaves is dropped, and read at the return. */
export function createPersonalPanel(createApplication: CreatePersonalApplication, onChanged: () => void) {
  const page = createPageWork<PersonalPanelState>(
    { ...unread, journal: null, record: null, amountText: '' },
    {
      sentenceFor: labelled('个人提现读取失败，请重新加载'),
      begin: () => refresh(),
      end() {
        change({ loaded: false });
      },
    },
  );
  const { state, change, run, askAndRun, say } = page;
  const application = createApplication(page.isShown);

  async function load(signal: AbortSignal): Promise<void> {
    change(unread);
    const original = await application.load(signal);
    if (signal.aborted) return;
    // What was applied for is no longer an amount to be sent.
    change(original.journal ? { ...original, amountText: '' } : original);
    const eligibility = await application.eligibility(signal);
    if (!signal.aborted) change({ eligibility, loaded: true });
  }

  function refresh(): void {
    void run(({ signal }) => load(signal));
  }

  /** The yes belongs to the amount that it was asked about. Whatever comes of the write, the original is read again. */
  function confirm(ask: () => Promise<boolean>, write: (signal: AbortSignal) => Promise<unknown>): void {
    const { amountText } = state();
    void askAndRun(
      async () => (await ask()) && state().amountText === amountText,
      async ({ signal }) => {
        try {
          await write(signal);
          if (!signal.aborted) onChanged();
        } catch (error) {
          if (signal.aborted) return;
          say(mobileErrorMessage(error, '结果暂未确认，原申请已保留，请重新加载核对'), { failed: true });
        }
        await load(signal);
      },
      labelled('原申请读取失败，请重新加载'),
    );
  }

  return {
    ...page.view,
    refresh,
    typeAmount: (amountText: string) => change({ amountText }),

    apply(): void {
      const { loaded, busy, amountText, eligibility, journal } = state();
      if (!loaded || busy) return;
      const amountMinor = personalApplicationAmount(amountText);
      if (!eligibility?.eligible || amountMinor === null || journal) {
        return say('请核对个人认证、服务开放状态及税前申请金额', { failed: true });
      }
      const question = `税前申请金额：${serverMoney(amountMinor)}。提交后等待管理员审核，审核通过不等于到账。`;
      confirm(
        () => isConfirmed('确认个人提现申请', question, { text: '确认申请' }),
        (signal) => application.submit(amountMinor, true, signal),
      );
    },

    complete(): void {
      const { loaded, record } = state();
      if (!loaded || !record || !personalApplicationTerminal(record)) return;
      confirm(
        () => isConfirmed('完成本单', '仅归档本机已结束的申请，不会发起新提现。', { text: '确认完成' }),
        (signal) => application.completeOriginal(true, signal),
      );
    },
  };
}
