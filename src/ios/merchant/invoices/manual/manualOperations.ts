import { ensure } from '../../../../core/ensure';
import { recordOf } from '../../../../core/json';
import { serverNow } from '../../../../core/serverClock';
import type {
  ManualInvoiceRequest,
  ManualStage,
} from '../../../../merchant/operations/manual/manualInvoiceRequest';
import { putCourseFile } from '../../../uploads/putCourseFile';
import type { FinanceScope } from '../../financeScope';
import { invoiceFingerprint, type MerchantInvoice } from '../merchantInvoices';
import { checkedInvoiceUpload, type InvoiceDocumentGrant } from './checkedInvoiceUpload';
import { inspectMerchantInvoiceFile, type MerchantInvoiceFile } from './invoiceFile';
import {
  isSameContent,
  lastManual,
  MANUAL_PROTOCOL,
  type MerchantInvoiceDraft,
  STAGE_NAMES,
  transferredDocument,
} from './manualDraft';
import { requireManualInvoice } from './manualRules';
import { openManualStages, requireManualComplete } from './openManualStages';

/** Records a draft durably. Its failure stops the operation. */
export type PersistDraft = (draft: MerchantInvoiceDraft) => Promise<void>;

const expecting = ({ generation, version }: MerchantInvoice) => ({
  expectedGeneration: generation,
  expectedVersion: version,
});

const aboutToSend = (draft: MerchantInvoiceDraft, requestStage: ManualStage): MerchantInvoiceDraft => ({
  ...draft,
  protocolVersion: MANUAL_PROTOCOL,
  pending: true,
  stage: STAGE_NAMES[requestStage][0],
  requestStage,
  requestStatus: 'pending',
});

export async function reviewMerchantInvoice(
  scope: FinanceScope,
  draft: MerchantInvoiceDraft,
  signal: AbortSignal,
  enabled: boolean,
  isCurrent: () => boolean,
  persist: PersistDraft,
): Promise<MerchantInvoiceDraft> {
  ensure(enabled, '本版尚未开放手工审核操作');
  const stages = openManualStages(scope, draft, signal, isCurrent);
  const invoice = await stages.freshInvoice();
  requireManualInvoice(invoice);
  const request = await stages.requestFor('manual-review', { ...expecting(invoice), reason: draft.reason });
  const sending = aboutToSend(draft, 'manual-review');
  await stages.after(persist(sending));
  const answer = await stages.execute(request);
  const reviewed = await stages.outcome(sending);
  // The review itself changes the invoice, which the upload must not take for somebody else's change.
  if (answer.status === 'completed')
    reviewed.original = invoiceFingerprint(await stages.after(stages.freshInvoice()));
  await persist(reviewed);
  requireManualComplete(answer);
  return reviewed;
}

export async function uploadMerchantInvoice(
  scope: FinanceScope,
  draft: MerchantInvoiceDraft,
  file: MerchantInvoiceFile,
  signal: AbortSignal,
  enabled: boolean,
  isCurrent: () => boolean,
  persist: PersistDraft,
  onProgress: (percent: number) => void,
): Promise<MerchantInvoiceDraft> {
  ensure(enabled, '本版仅开放本机票据准备，尚未开放上传与交付');
  const stages = openManualStages(scope, draft, signal, isCurrent);
  const { uri, fileName, mimeType, byteSize, sha256 } = file;
  const isUnchanged = async () =>
    isSameContent(
      file,
      await stages.after(inspectMerchantInvoiceFile({ uri, name: fileName, mimeType, size: byteSize })),
    );

  const invoice = await stages.freshInvoice();
  requireManualInvoice(invoice);
  const wasRegistered = lastManual(await stages.journal(), 'document-init');
  ensure(wasRegistered || invoiceFingerprint(invoice) === draft.original, '原票据已变化，请重新核对');
  ensure(await isUnchanged(), '原文件已变化，请重新选择');
  const request = await stages.requestFor('document-init', {
    ...expecting(invoice),
    fileName,
    mimeType,
    byteSize,
    sha256,
  });
  const sending = {
    ...aboutToSend(draft, 'document-init'),
    document: null,
    file: { fileName, byteSize, sha256 },
  };
  await stages.after(persist(sending));
  const answer = await stages.execute(request);
  if (answer.status !== 'completed') await persist(await stages.outcome(sending));
  const documentOperationId = requireManualComplete(answer);

  const { upload, ...document } = checkedInvoiceUpload(answer.result, scope, invoice.id, file);
  const uploading: MerchantInvoiceDraft = {
    ...sending,
    document,
    stage: 'uploading',
    requestStatus: 'completed',
  };
  await stages.after(persist(uploading));
  const isSameFile = await isUnchanged();
  const latest = await stages.freshInvoice();
  requireManualInvoice(latest);
  const { expectedGeneration, expectedVersion } = request.payload;
  ensure(
    isSameFile &&
      latest.generation === expectedGeneration &&
      latest.version === expectedVersion &&
      document.expiresAt > serverNow(),
    '原文件、票据或短期授权已变化，请保留原记录',
  );
  await stages.after(putCourseFile(file, upload.uploadUrl, upload.headers, signal, onProgress));
  const transfer = { documentOperationId, objectKey: upload.objectKey, sha256, byteSize };
  const uploaded: MerchantInvoiceDraft = { ...uploading, stage: 'uploaded', upload: transfer };
  await stages.after(persist(uploaded));
  return uploaded;
}

export async function issueMerchantInvoice(
  scope: FinanceScope,
  draft: MerchantInvoiceDraft,
  signal: AbortSignal,
  enabled: boolean,
  isCurrent: () => boolean,
  persist: PersistDraft,
): Promise<MerchantInvoice> {
  ensure(enabled, '本版尚未开放票据交付确认');
  const stages = openManualStages(scope, draft, signal, isCurrent);
  const journal = await stages.journal();
  const { file } = draft;
  ensure(
    draft.protocolVersion && journal && file && draft.upload,
    '旧办理记录缺少原请求编号或未确认原文件传输，请保留记录并查询原请求',
  );
  const document = transferredDocument(draft, journal);
  ensure(document, '原文件授权与本机传输记录尚未对应');
  const invoice = await stages.freshInvoice();

  const earlier = lastManual(journal, 'issue');
  const found = earlier && earlier.status !== 'rejected' ? await stages.lookup(earlier.request) : null;
  if (found?.receipt) {
    await persist(await stages.outcome(draft));
    requireManualComplete(found);
    return invoice;
  }

  const grant = await originalDocumentGrant(stages, document.request, (result, allowExpired) =>
    checkedInvoiceUpload(result, scope, invoice.id, file, allowExpired),
  );
  const { expectedGeneration, expectedVersion } = document.request.payload;
  const request = await stages.requestFor('issue', {
    expectedGeneration,
    expectedVersion,
    documentOperationId: document.operationId,
    amountMinor: invoice.amountMinor,
    issuedOn: draft.issuedOn,
    invoiceCode: draft.code,
    invoiceNo: draft.number,
    invoiceFileHash: file.sha256,
  });
  const sending = aboutToSend(draft, 'issue');
  await stages.after(persist(sending));
  const answer = await stages.execute(request, grant);
  await persist(await stages.outcome(sending));
  requireManualComplete(answer);
  return stages.freshInvoice();
}

/** No grant is ever stored. Sending the completed registration again gives the same receipt with a new one. */
async function originalDocumentGrant(
  stages: ReturnType<typeof openManualStages>,
  registration: ManualInvoiceRequest,
  check: (result: unknown, allowExpired: boolean) => InvoiceDocumentGrant,
): Promise<InvoiceDocumentGrant> {
  const found = await stages.lookup(registration);
  requireManualComplete(found);
  const { reference, upload } = recordOf(found.result);
  const grant = (reference ?? upload ?? null) === null ? null : check(found.result, true);
  if (grant && grant.expiresAt > serverNow()) return grant;
  const renewed = await stages.execute(registration);
  requireManualComplete(renewed);
  return check(renewed.result, false);
}

/** Asks what became of the latest request, and sends nothing. The caller records the draft. */
export async function recoverMerchantInvoice(
  scope: FinanceScope,
  draft: MerchantInvoiceDraft,
  signal: AbortSignal,
  isCurrent: () => boolean,
): Promise<MerchantInvoiceDraft> {
  const stages = openManualStages(scope, draft, signal, isCurrent);
  const last = lastManual(await stages.journal());
  ensure(last, '旧办理记录缺少原请求编号，不能用当前票据状态确认原操作；原记录已保留');
  const invoice = await stages.freshInvoice();
  await stages.lookup(last.request);
  const found = await stages.outcome(draft);
  // With the fingerprint from before its own review, the draft could never be uploaded.
  return found.stage === 'reviewed' ? { ...found, original: invoiceFingerprint(invoice) } : found;
}
