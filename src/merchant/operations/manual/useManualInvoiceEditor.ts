/*
 * Holds the state of the manual invoice screen and runs its actions. `load` fetches the invoice
 * with its journal, and `write` asks for confirmation and then starts a stage or replays its
 * stored request, depending on that journal. Actions pass through `thenReadAgain`, so what is
 * shown afterwards comes from a new read and not from the action's result. An upload leaves its
 * grant in state, where the issue step takes the file hash from it until the grant expires.
 */
import { useEffect, useRef, useState } from 'react';

import type { Operation, RunningOperation } from '../../../core/currentness/createOperations';
import { useOperation } from '../../../core/currentness/useOperation';
import { whilePicking } from '../../../core/currentness/whilePicking';
import { isConfirmed } from '../../../core/isConfirmed';
import type { JsonRecord } from '../../../core/json';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { refusalOr } from '../../../core/messages/refusalOr';
import { serverNow } from '../../../core/serverClock';
import { whenReached } from '../../../core/whenReached';
import { useLatest } from '../../../navigation/useLatest';
import {
  type PickedInvoicePdf,
  pickMerchantInvoice,
  uploadMerchantInvoice,
} from '../../files/merchantInvoiceFile';
import type { MerchantInvoiceRow, MerchantNormalInvoice } from '../../records/merchantInvoice';
import { useReported } from '../../../navigation/useReported';
import type { MerchantOperationsClient } from '../createMerchantOperationsClient';
import type { ManualStageResult } from './createManualStages';
import { isStanding, lastEntry, type ManualInvoiceJournal } from './manualInvoiceJournal';
import type { ManualStage } from './manualInvoiceRequest';
import type { MerchantNormalGrant } from './merchantNormalGrant';

export interface ManualInvoiceEditorProps {
  invoice: MerchantInvoiceRow;
  client: MerchantOperationsClient;
  /** Without it, the earlier requests can only be looked up. */
  enabled: boolean;
  onDirtyChange: (dirty: boolean) => void;
  onBusyChange: (busy: boolean) => void;
  onRecordChanged: (invoice: MerchantNormalInvoice) => void;
}

const NO_TEXTS = { reason: '', invoiceCode: '', invoiceNo: '', issuedOn: '' };
const UNCONFIRMED = '本次结果未确认，原请求记录保留，请先查询，不会自动重提。';

/**
 * The order matters: an issue that needs renewal may also carry an unsettled status, and the more
 * specific advice has to win. A grant gives no sentence because the upload step speaks for itself.
 */
function sentenceOf({ grant, needsRenew, response }: ManualStageResult): string {
  if (grant) return '';
  if (needsRenew) return '原开票确认仍未完成，请显式续期原PDF授权后恢复原请求。';
  if (response.status === 'rejected') return '原请求已明确未应用；请核对当前原单后重新确认。';
  if (response.status !== 'completed') return '原请求结果仍未确认，仅可查询或显式恢复原请求。';
  return '本阶段回执已核实，请继续核对当前原单。';
}

/** The editor decides no outcome: after each action it reads the invoice and its journal again. */
export function useManualInvoiceEditor(props: ManualInvoiceEditorProps) {
  const { invoice: entry, client, onRecordChanged } = props;
  // Undefined until a read succeeds, which also keeps writing switched off.
  const [loaded, setLoaded] = useState<{
    invoice: MerchantNormalInvoice;
    journal: ManualInvoiceJournal | null;
  }>();
  const [texts, setTexts] = useState(NO_TEXTS);
  const [pdf, setPdf] = useState<PickedInvoicePdf | null>(null);
  const [grant, setGrant] = useState<MerchantNormalGrant | null>(null);
  // Counts changes made by the user. It is a ref because code waiting on a dialog or a read must
  // see the current number, not the one from its own render.
  const edits = useRef(0);
  const { busy, message, failed, run, askAndRun, say } = useOperation([client, entry.id], {
    sentenceFor: (error) => refusalOr(error, '原手工开票记录读取失败，请重新查询'),
    onLeave: () => setGrant(null),
  });
  useReported(busy, props.onBusyChange);
  // A chosen PDF or a single non-empty text makes the form dirty, including texts restored from
  // the journal.
  useReported(pdf !== null || Object.values(texts).some(Boolean), props.onDirtyChange);

  const load: Operation = async ({ signal, isCurrent }) => {
    const read = await client.manualRead(entry, signal);
    // The screen may have moved on during the read, and a late answer must not overwrite what it
    // shows now.
    if (!isCurrent()) return;
    setLoaded(read);
    // Shows the fields of the last issue request, which are what a replay would send.
    const sent = lastEntry(read.journal, 'issue')?.request.payload;
    // Once the user has typed or picked something, the stored values no longer replace it.
    if (!sent || !('invoiceNo' in sent) || edits.current > 0) return;
    setTexts({
      ...NO_TEXTS,
      invoiceCode: sent.invoiceCode,
      invoiceNo: sent.invoiceNo,
      issuedOn: sent.issuedOn,
    });
  };
  // `load` is a new function at each render. Going through the ref keeps it out of the effect's
  // dependencies, which would otherwise start a read after each render.
  const latestLoad = useLatest(load);

  // Each lease has a `run` of its own: this reads again for another client, and at every return to the app.
  useEffect(() => {
    setLoaded(undefined);
    setGrant(null);
    void run(latestLoad.current);
  }, [run, latestLoad]);

  // Drops the grant at the moment it expires. The returned value serves as the effect's cleanup
  // when another grant takes its place.
  useEffect(() => (grant ? whenReached(grant.expiresAt, () => setGrant(null)) : undefined), [grant]);

  const thenReadAgain =
    (action: (running: RunningOperation) => Promise<string>): Operation =>
    async (running) => {
      // A failure becomes a sentence here and isn't thrown on, because a request that failed may
      // still have reached the server and the journal has to be read either way.
      const [sentence, hasFailed] = await action(running).then(
        (said) => [said, false] as const,
        (error: unknown) => [refusalOr(error, UNCONFIRMED), true] as const,
      );
      if (!running.isCurrent()) return;
      // Said before the new read, so the outcome of the action is shown even if that read fails.
      say(sentence, { failed: hasFailed });
      const read = await client.manualRead(entry, running.signal);
      if (!running.isCurrent()) return;
      setLoaded(read);
      onRecordChanged(read.invoice);
    };
  // Concerns the read that follows, since an action's own failure has already been turned into a
  // sentence.
  const notRefreshed = () => '原请求记录仍保留，当前资料未刷新成功，请重新查询。';

  const entryOf = (stage: ManualStage) => lastEntry(loaded?.journal ?? null, stage);
  const mayWrite = props.enabled && !busy && loaded?.invoice.manualEligible === true;

  /** Sends the stage's stored request again if one stands, and else a new one with this input. */
  function write(
    title: string,
    stage: ManualStage,
    input: JsonRecord,
    conclude: (result: ManualStageResult, running: RunningOperation) => string | Promise<string> = sentenceOf,
  ): void {
    if (!mayWrite) return;
    const asked = edits.current;
    const question = '仅处理当前原发票，未确认的请求不会替换。确认继续吗？';
    // An edit made while the dialog was open cancels the action: if the count was 3 when asking
    // and is 4 at the answer, nothing is sent.
    const ask = async () =>
      (await isConfirmed(title, question, { text: '确认继续' })) && edits.current === asked;
    // A standing request wins over the current input, which is then ignored. A rejected one, or
    // none, leads to a new request.
    const send = (signal: AbortSignal) =>
      isStanding(entryOf(stage))
        ? client.manualReplay(loaded.invoice, stage, true, signal, grant?.reference)
        : client.manualStart(loaded.invoice, stage, input, true, signal, grant?.reference);
    // `conclude` runs inside the action, so an upload that fails is reported and followed by a new
    // read as well.
    const action = thenReadAgain(async (running) => conclude(await send(running.signal), running));
    void askAndRun(ask, action, notRefreshed);
  }

  async function upload(result: ManualStageResult, { signal, isCurrent }: RunningOperation): Promise<string> {
    const granted = result.grant;
    if (!granted) return sentenceOf(result);
    // A replay can bring back a grant for a file picked earlier, so the PDF in hand must match it
    // in hash and size. Having no PDF fails the same test.
    if (pdf?.sha256 !== granted.sha256 || pdf.byteSize !== granted.byteSize) {
      throw new NonpaymentInputError('请重新选择与原授权摘要相同的PDF，原请求不会替换');
    }
    // The callback lets the uploader ask whether it may go on: the screen must still be current
    // and the grant unexpired by server time.
    await uploadMerchantInvoice(pdf, granted, () => isCurrent() && serverNow() < granted.expiresAt, signal);
    // Stored after the upload has returned, so the issue step doesn't get a file hash from an
    // upload that failed.
    if (isCurrent()) setGrant(granted);
    return '原PDF上传已返回，开票时平台仍会核验文件。';
  }

  const pick: Operation = async ({ isCurrent }) => {
    const picked = await whilePicking(pickMerchantInvoice);
    // Cancelling the picker leaves the earlier PDF and its grant as they were.
    if (!picked || !isCurrent()) return;
    // A new file counts as an edit, and the grant is dropped below because it was given for the
    // previous one.
    edits.current += 1;
    setPdf(picked);
    setGrant(null);
  };

  return {
    invoice: loaded?.invoice,
    entryOf,
    busy,
    message,
    failed,
    mayWrite,
    hasPdf: pdf !== null,
    hasGrant: grant !== null,
    field: (name: keyof typeof NO_TEXTS) => ({
      value: texts[name],
      onChangeText(text: string) {
        edits.current += 1;
        setTexts((now) => ({ ...now, [name]: text }));
      },
    }),
    load: () => void run(load),
    // Doesn't ask for `mayWrite`, so looking up a request also works where writing is disabled.
    lookUp: (stage: ManualStage) =>
      void run(
        thenReadAgain(async ({ signal }) => sentenceOf(await client.manualLookup(entry, stage, signal))),
        notRefreshed,
      ),
    choosePdf: () => void run(pick, () => 'PDF选择失败，请重新选择原文件。'),
    review: () => write('确认手工审核', 'manual-review', texts),
    upload: () =>
      write(
        '确认原PDF上传',
        'document-init',
        { ...pdf, fileName: 'invoice.pdf', mimeType: 'application/pdf' },
        upload,
      ),
    // The amount is taken from the invoice as read and the hash from the grant, so neither is
    // typed in. Without a grant the hash is undefined, which matters just for a new request,
    // because a replay uses its stored payload.
    issue: () =>
      write('确认开票信息', 'issue', {
        ...texts,
        documentOperationId: entryOf('document-init')?.operationId,
        amountMinor: loaded?.invoice.amountMinor,
        invoiceFileHash: grant?.sha256,
      }),
  };
}

export type ManualInvoiceEditor = ReturnType<typeof useManualInvoiceEditor>;
