/*
 * Runs the invoice page for one withdrawal: it loads the draft, queries the withdrawal, and takes
 * a PDF through upload, check and submission. The upload record in the form moves through its
 * stages, and it is stored on the device before the request that depends on it, so a restart finds
 * how far the work got. Actions go through `run`, which needs a queried withdrawal, and after each
 * wait they ask `isCurrent` before they go on or change what the page shows. `confirmed` is never
 * stored, and typing, picking, stopping or leaving clears it.
 */
import type { RunningOperation } from '../../../../core/currentness/createOperations';
import { createPageWork } from '../../../../core/currentness/createPageWork';
import type { FinancialSession } from '../../../../core/finance/financialRequest';
import { readFailure } from '../../../failureSentences';
import { pickDocument } from '../../../uploads/pickDocument';
import { putCourseFile } from '../../../uploads/putCourseFile';
import { queryWithdrawal, type Withdrawal } from '../withdrawalClient';
import type { PendingWithdrawal } from '../withdrawalDraftStore';
import {
  type CorporateInvoicePdf,
  initializeInvoiceUpload,
  inspectInvoiceFile,
  submitCorporateInvoice,
  verifyInvoiceDocument,
} from './corporateInvoiceClient';
import {
  type CorporateInvoiceDraft,
  invoiceDraftStore,
  type CorporateInvoiceUpload,
} from './invoiceDraftStore';
import { type CorporateInvoiceFields, initialInvoiceFields, invoiceInput } from './invoiceFields';

export interface InvoiceSubject {
  scope: FinancialSession;
  pending: PendingWithdrawal;
  /**
   * Supplies the draft's key and the initial fields. Actions use the `withdrawal` in the state
   * instead, which comes from a query.
   */
  row: Withdrawal;
  enabled: boolean;
}

interface InvoiceState {
  form: CorporateInvoiceDraft;
  /** The form as it was last read or written. */
  saved: CorporateInvoiceDraft;
  loaded: boolean;
  /**
   * Null until a query has succeeded and again after the page ends; `run` does nothing meanwhile.
   */
  withdrawal: Withdrawal | null;
  /** Chosen, and not yet uploaded. */
  picked: CorporateInvoicePdf | null;
  confirmed: boolean;
}

export function createInvoicePreparation({ scope, pending, row, enabled }: InvoiceSubject) {
  const store = invoiceDraftStore(scope, row.id);
  const first = { fields: initialInvoiceFields(row), upload: null };
  // Applied at the start and at each end, so returning to the page takes a new query and a new
  // confirmation, while the form and the picked file stay.
  const unread = { withdrawal: null, confirmed: false };
  const page = createPageWork<InvoiceState>(
    { form: first, saved: first, loaded: false, picked: null, ...unread },
    {
      sentenceFor: readFailure('票据处理结果尚未确认，请查询原申请，不要重复上传或提交'),
      // `page` and `change` are declared by the statements that follow, so these callbacks work
      // only when called after `createPageWork` has returned.
      begin: () => void page.run(load, readFailure('企业原单或本机票据资料暂时无法读取，请保留记录后重试')),
      end() {
        change(unread);
      },
    },
  );
  const { state, change } = page;

  async function run(step: (running: RunningOperation, withdrawal: Withdrawal) => Promise<string | void>) {
    const { withdrawal } = state();
    if (withdrawal) await page.run((running) => step(running, withdrawal));
  }

  async function persist(upload: CorporateInvoiceUpload | null, { isCurrent }: RunningOperation) {
    const form = { ...state().form, upload };
    // `saved` follows only after the write has succeeded. If it throws, the form still differs
    // from `saved` and the page goes on counting as unsaved.
    await store.write(form);
    if (isCurrent()) change({ form, saved: form });
  }

  /** The form learns of a step at once, so that a draft saved after a stop can't wipe it from the record. */
  function advance(upload: CorporateInvoiceUpload, running: RunningOperation): Promise<void> {
    change({ form: { ...state().form, upload } });
    return persist(upload, running);
  }

  async function query({ signal, isCurrent }: RunningOperation): Promise<void> {
    const withdrawal = await queryWithdrawal(scope, 'corporate', pending, signal, isCurrent);
    if (isCurrent()) change({ withdrawal });
  }

  async function load(running: RunningOperation): Promise<void> {
    // The draft is read once. Later entries just query, so that text typed in the meantime isn't
    // replaced by the stored copy.
    if (!state().loaded) {
      const form = (await store.read()) ?? first;
      if (!running.isCurrent()) return;
      change({ form, saved: form, loaded: true });
    }
    await query(running);
  }

  async function upload(): Promise<void> {
    const { picked, form } = state();
    // An upload record at any stage blocks another upload, even after a failure, because the
    // earlier one may have reached the server.
    if (!enabled || !picked || form.upload) return;
    await run(async (running, withdrawal) => {
      const { signal, isCurrent } = running;
      const { fileName, byteSize } = picked;
      // Called only for its errors: wrong fields must stop the work before a record is written
      // that would block later uploads.
      invoiceInput(form.fields, withdrawal);
      // Stored before a grant is requested. After a crash in between, the record without a
      // document id still shows that an upload was begun.
      await advance({ fileName, byteSize, documentId: null, stage: 'initializing' }, running);
      if (!isCurrent()) return;
      const grant = await initializeInvoiceUpload(scope, pending, byteSize, signal, enabled, isCurrent);
      const granted = { fileName, byteSize, documentId: grant.documentId };
      // The document id is stored before the bytes go out, because `verify` needs it to ask about
      // a PUT whose outcome was lost.
      await advance({ ...granted, stage: 'initializing' }, running);
      if (!isCurrent()) return;
      await putCourseFile(picked, grant.upload.uploadUrl, grant.upload.headers, signal, () => {});
      // Recorded without asking `isCurrent` first: the bytes have arrived, and a stop in the
      // meantime doesn't change that.
      await advance({ ...granted, stage: 'transferred' }, running);
      if (isCurrent()) change({ picked: null });
      return 'PDF已传输，尚未完成安全核验或票据审核';
    });
  }

  async function submit(): Promise<void> {
    const { fields, upload: sent } = state().form;
    if (!enabled || !state().confirmed || sent?.stage !== 'transferred' || !sent.documentId) return;
    const { documentId } = sent;
    await run(async (running, before) => {
      const { signal, isCurrent } = running;
      invoiceInput(fields, before);
      // 'submitting' is on the device before the request goes out. If the result is then lost, the
      // guard above rejects a second submission, and what remains is to query the withdrawal.
      // `persist` changes the form only after the write, so a failed write leaves it at
      // 'transferred'.
      await persist({ ...sent, stage: 'submitting' }, running);
      if (!isCurrent()) return;
      const withdrawal = await submitCorporateInvoice(
        scope,
        pending,
        fields,
        documentId,
        signal,
        enabled,
        isCurrent,
      );
      if (isCurrent()) change({ withdrawal, confirmed: false });
      return '原申请已进入发票审核，尚未代表已出款';
    });
  }

  return {
    ...page.view,
    isShown: page.isShown,
    type(typed: Partial<CorporateInvoiceFields>): void {
      const { form } = state();
      // Any edit withdraws the confirmation, which was given for the earlier text.
      change({ form: { ...form, fields: { ...form.fields, ...typed } }, confirmed: false });
    },
    toggle: () => change({ confirmed: !state().confirmed }),
    // `persist` replaces the form's upload record with its argument, so the current one must be
    // passed or saving would erase it.
    save: () => run((running) => persist(state().form.upload, running)),
    pick: () =>
      run(async ({ isCurrent }) => {
        const file = await pickDocument(['application/pdf'], { copyToCache: true });
        // Asked after the picker and again after the inspection, since the page may be stopped or
        // left during either. A cancelled picker keeps the earlier file and confirmation.
        if (!file || !isCurrent()) return;
        const picked = await inspectInvoiceFile(file);
        if (isCurrent()) change({ picked, confirmed: false });
      }),
    upload,
    submit,
    // Settles an upload that stopped at 'initializing' with a known id. A failed check throws
    // before `advance`, so the record keeps its stage and can be checked again.
    verify: () =>
      run(async (running) => {
        const { upload: sent } = state().form;
        if (sent?.stage !== 'initializing' || !sent.documentId) return;
        await verifyInvoiceDocument(scope, pending, sent.documentId, running.signal, running.isCurrent);
        await advance({ ...sent, stage: 'transferred' }, running);
        if (running.isCurrent()) change({ picked: null });
        return '原材料已通过查询核验，尚未提交发票审核';
      }),
    query: () => run(query),
    stop(): void {
      page.stop();
      // A later submission needs a new confirmation. The upload record is left alone, because
      // stopping doesn't take back what was already sent.
      change({ confirmed: false });
      page.say('已停止等待；原材料记录仍保留，不代表上传或提交已撤销');
    },
  };
}
