/*
 * Holds the state behind the invoice form and turns edits, saves, submissions and rereads into
 * calls of the invoice client. The typed draft lives beside the last snapshot, and dirty tells
 * whether it has changes that a reload must respect. Work runs through the page helper, and after
 * each await the code asks isCurrent before touching the state, so an outdated result changes
 * nothing.
 */
import type { RunningOperation } from '../../../core/currentness/createOperations';
import { createPageWork } from '../../../core/currentness/createPageWork';
import { isConfirmed } from '../../../core/isConfirmed';
import { mobileErrorMessage } from '../../../core/messages/mobileErrorMessage';
import { isAccessRefusal } from '../../../core/request/apiError';
import {
  consumerInvoiceBody,
  type ConsumerInvoiceDraft,
  type ConsumerInvoiceRequest,
  emptyConsumerInvoiceDraft,
} from './consumerInvoiceDraft';
import type { ConsumerInvoiceClient, ConsumerInvoiceSnapshot } from './createConsumerInvoiceClient';

export const INVOICE_KINDS = { ordinary: '普通发票', special: '增值税专用发票' };
export const TITLE_TYPES = { individual: '个人抬头', organization: '单位抬头' };

export interface InvoiceFormState {
  snapshot: ConsumerInvoiceSnapshot | null;
  draft: ConsumerInvoiceDraft;
  dirty: boolean;
  /** The server has refused the member, so nothing of the invoice shows until it's read again. */
  denied: boolean;
}

/**
 * Works on the trimmed body, so the member confirms exactly what will be sent. The special lines
 * are built for an ordinary invoice too, but are added only when the body has a kind.
 */
function questionFor(body: ConsumerInvoiceRequest): string {
  const special = [
    `税号：${body.purchaserTaxNo}`,
    `注册地址及电话：${body.purchaserAddressPhone}`,
    `开户行及账号：${body.purchaserBankAccount}`,
  ];
  return [
    '发票由原订单实际经营主体开具。',
    `类型：${INVOICE_KINDS[body.invoiceKind ?? 'ordinary']}`,
    `抬头：${body.purchaserName}`,
    ...(body.invoiceKind ? special : []),
    '请核对后提交。',
  ].join('\n');
}

/** What is typed stays while the member is in another app or the order is read again. */
export function createInvoiceForm(client: ConsumerInvoiceClient) {
  const nothing = { snapshot: null, draft: emptyConsumerInvoiceDraft(), dirty: false };
  const page = createPageWork<InvoiceFormState>(
    { ...nothing, denied: false },
    {
      sentenceFor(error) {
        // Besides choosing the sentence, an access refusal empties the form, so invoice details
        // and typed text don't stay on the screen.
        if (isAccessRefusal(error)) change({ ...nothing, denied: true });
        return mobileErrorMessage(error, '开票操作未完成，请核对原申请');
      },
      begin: () => void page.run((running) => load(running, state().dirty)),
      // A request that has left must see its receipt, or it would never be confirmed.
      finishesAway: true,
    },
  );
  const { state, change, say } = page;
  const isEditable = () => page.isShown() && !state().busy && !state().denied;

  async function load({ isCurrent }: RunningOperation, keepsTyped: boolean): Promise<void> {
    const snapshot = await client.load();
    if (!isCurrent()) return;
    // Typed text survives a reload only while a request can still be made. With a pending request
    // or an existing invoice the stored draft replaces it, even when the caller asked to keep it.
    const isTypable = !snapshot.pending && !snapshot.invoice;
    change({
      snapshot,
      denied: false,
      ...(!(keepsTyped && isTypable) && { draft: snapshot.draft, dirty: false }),
    });
  }

  return {
    ...page.view,

    edit(changes: Partial<ConsumerInvoiceDraft>): void {
      if (isEditable()) change({ draft: { ...state().draft, ...changes }, dirty: true });
    },

    // Goes back to the draft of the last snapshot. If none has been read yet, the typed draft
    // stays and only the dirty mark is cleared.
    discard(): void {
      const { snapshot, draft } = state();
      change({ draft: snapshot?.draft ?? draft, dirty: false });
    },

    async save(): Promise<void> {
      if (!isEditable()) return;
      await page.run(async ({ isCurrent }) => {
        // Taken before the save, so the snapshot below receives the draft that was written rather
        // than whatever the state holds afterwards.
        const { draft, snapshot } = state();
        await client.saveDraft(draft);
        if (!isCurrent()) return;
        // Later edits that are discarded go back to what was saved.
        change({ snapshot: snapshot && { ...snapshot, draft }, dirty: false });
        return '开票草稿已保存在本机，尚未提交申请。';
      });
    },

    async submit(): Promise<void> {
      if (!isEditable()) return;
      // The same draft object feeds the question and the request, so what the member confirms is
      // what goes out. edit builds a new object and leaves this one alone.
      const { draft } = state();
      let question: string;
      try {
        // An invalid draft ends here with a sentence, before the member is asked to confirm
        // anything.
        question = questionFor(consumerInvoiceBody(draft));
      } catch (error) {
        return say(mobileErrorMessage(error, '开票资料未完成，请核对后提交'));
      }
      await page.askAndRun(
        () => isConfirmed('确认申请发票', question, { text: '确认提交' }),
        async ({ isCurrent }) => {
          const snapshot = await client.submit(draft);
          if (!isCurrent()) return;
          change({ snapshot, dirty: false });
          // False when submit found an invoice it couldn't tie to this device's request, so the
          // message must not claim that a new request was accepted.
          return snapshot.originalRequestConfirmed
            ? '发票申请已由服务端确认，可查看开票进度。'
            : '已查到当前订单发票记录，未重复申请。';
        },
      );
    },

    async reread(): Promise<void> {
      // A form without changes is reread at once; otherwise the member must agree first, as load
      // is then told not to keep what was typed.
      const ask = async () =>
        !state().dirty ||
        isConfirmed('重新核对会替换编辑', '是否放弃本次输入并读取原申请？', { text: '重新读取' }, '继续编辑');
      await page.askAndRun(ask, (running) => load(running, false));
    },
  };
}
