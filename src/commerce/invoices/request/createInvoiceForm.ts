import { createViewState } from '../../../core/createViewState';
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
  busy: boolean;
  /** The server has refused the member, so nothing of the invoice shows until it's read again. */
  denied: boolean;
  message: string;
}

type Outcome = Partial<InvoiceFormState>;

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

export function createInvoiceForm(client: ConsumerInvoiceClient) {
  const nothing = { snapshot: null, draft: emptyConsumerInvoiceDraft(), dirty: false };
  const { getSnapshot, subscribe, change } = createViewState<InvoiceFormState>({
    ...nothing,
    busy: false,
    denied: false,
    message: '',
  });
  let isOpen = false;
  const isIdle = () => isOpen && !getSnapshot().busy;
  const isEditable = () => isIdle() && !getSnapshot().denied;

  async function run(action: () => Promise<Outcome>): Promise<void> {
    change({ busy: true, message: '' });
    const outcome = await action().catch((error: unknown): Outcome => ({
      ...(isAccessRefusal(error) && { ...nothing, denied: true }),
      message: mobileErrorMessage(error, '开票操作未完成，请核对原申请'),
    }));
    change({ ...outcome, busy: false });
  }

  const load = () =>
    run(async () => {
      const snapshot = await client.load();
      return { snapshot, draft: snapshot.draft, dirty: false, denied: false };
    });

  return {
    getSnapshot,
    subscribe,
    open() {
      isOpen = true;
      client.reopen();
      void load();
      return () => {
        isOpen = false;
        client.dispose();
      };
    },

    edit(changes: Partial<ConsumerInvoiceDraft>): void {
      if (isEditable()) change({ draft: { ...getSnapshot().draft, ...changes }, dirty: true });
    },

    discard(): void {
      const { snapshot, draft } = getSnapshot();
      change({ draft: snapshot?.draft ?? draft, dirty: false });
    },

    async save(): Promise<void> {
      if (!isEditable()) return;
      await run(async () => {
        const { draft, snapshot } = getSnapshot();
        await client.saveDraft(draft);
        // Later edits that are discarded go back to what was saved.
        return {
          snapshot: snapshot && { ...snapshot, draft },
          dirty: false,
          message: '开票草稿已保存在本机，尚未提交申请。',
        };
      });
    },

    async submit(): Promise<void> {
      if (!isEditable()) return;
      const { draft } = getSnapshot();
      let question: string;
      try {
        question = questionFor(consumerInvoiceBody(draft));
      } catch (error) {
        return change({ message: mobileErrorMessage(error, '开票资料未完成，请核对后提交') });
      }
      if (!(await isConfirmed('确认申请发票', question, { text: '确认提交' })) || !isEditable()) return;
      await run(async () => {
        const snapshot = await client.submit(draft);
        const message = snapshot.originalRequestConfirmed
          ? '发票申请已由服务端确认，可查看开票进度。'
          : '已查到当前订单发票记录，未重复申请。';
        return { snapshot, dirty: false, message };
      });
    },

    async reread(): Promise<void> {
      const mayReplace =
        !getSnapshot().dirty ||
        (await isConfirmed(
          '重新核对会替换编辑',
          '是否放弃本次输入并读取原申请？',
          { text: '重新读取' },
          '继续编辑',
        ));
      if (mayReplace && isIdle()) await load();
    },
  };
}
