import { fault } from '../../../../core/ensure';
import { isDigest, isUuidText } from '../../../../core/ids';
import { recordOf } from '../../../../core/json';
import { type Checked, is } from '../../../../core/shape';
import {
  lastEntry,
  type ManualInvoiceJournal,
} from '../../../../merchant/operations/manual/manualInvoiceJournal';
import {
  MANUAL_STAGES,
  type ManualStage,
  MAX_PDF_BYTES,
} from '../../../../merchant/operations/manual/manualInvoiceRequest';
import { type InvoiceDocumentGrant, invoiceFolder } from './checkedInvoiceUpload';

export const MANUAL_PROTOCOL = 'manual-invoice-v1';

export interface DraftOwner {
  communityId: string;
  merchantId: string;
  invoiceId: string;
}

const line = (max: number) => is.text(0, max).where((text) => /^[ -~\u0080-\uffff]*$/.test(text));

const headOf = ({ merchantId, invoiceId }: DraftOwner) =>
  is.record({
    pending: is.boolean,
    receiptId: is.equal(invoiceId),
    merchantId: is.equal(merchantId),
    original: is.text(0, 4096),
    code: line(64),
    number: line(64),
    stage: is.oneOf([
      'draft',
      'reviewing',
      'reviewed',
      'rejected',
      'initializing',
      'uploading',
      'uploaded',
      'submitting',
      'confirmed',
    ]),
  });

const namedFile = is.record({
  fileName: is.text(0, 180),
  byteSize: is.integer(1, MAX_PDF_BYTES),
  sha256: isDigest,
});

const transfer = is.record({
  documentOperationId: isUuidText,
  objectKey: is.string,
  sha256: is.string,
  byteSize: is.integer(),
});

const progress = is.record({
  reason: is.optional(line(500)),
  issuedOn: is.optional(is.text(0, 10)),
  requestStage: is.optional(is.oneOf(MANUAL_STAGES)),
  requestStatus: is.optional(is.oneOf(['pending', 'unknown', 'not_found', 'completed', 'rejected'])),
});

export interface MerchantInvoiceDraft extends Checked<typeof headOf>, Checked<typeof progress> {
  file: Checked<typeof namedFile> | null;
  /** The grant lives in memory only. */
  document: InvoiceDocumentGrant | null;
  protocolVersion?: typeof MANUAL_PROTOCOL;
  upload?: Checked<typeof transfer>;
}

type Content = { sha256: string; byteSize: number };
export const isSameContent = (a: Content, b: Content | null): boolean =>
  a.sha256 === b?.sha256 && a.byteSize === b.byteSize;

export function checkedDraft(value: unknown, owner: DraftOwner): MerchantInvoiceDraft {
  const head = headOf(owner).require(value, fault('本机票据记录与当前商户不一致，请保留原记录'));
  const given = recordOf(value);
  const file = is.nullable(namedFile).require(given.file ?? null, fault('本机票据文件记录无法确认'));
  const folder = invoiceFolder(owner.communityId, owner.invoiceId);
  const upload = is
    .optional(
      transfer.where(
        (sent) => sent.objectKey === `${folder}${sent.documentOperationId}.pdf` && isSameContent(sent, file),
      ),
    )
    .require(given.upload ?? undefined, fault('本机原文件传输记录无法确认'));
  return {
    ...head,
    file,
    document: null,
    ...(given.protocolVersion === MANUAL_PROTOCOL && { protocolVersion: MANUAL_PROTOCOL }),
    ...progress.require(value, fault('本机原请求阶段无法确认，请保留原记录')),
    ...(upload && { upload }),
  };
}

export const blankDraft = (
  merchantId: string,
  invoiceId: string,
  original: string,
): MerchantInvoiceDraft => ({
  pending: false,
  receiptId: invoiceId,
  merchantId,
  original,
  code: '',
  number: '',
  reason: '',
  issuedOn: '',
  file: null,
  document: null,
  stage: 'draft',
});

/** It was sent without a request key, so nothing can ever settle it. */
export const isOldPending = (draft: MerchantInvoiceDraft | null): boolean =>
  draft !== null && draft.pending && draft.protocolVersion !== MANUAL_PROTOCOL;

/** The last request of a stage; without one, of the furthest stage that has any. */
export const lastManual = (journal: ManualInvoiceJournal | null, stage?: ManualStage) =>
  stage
    ? lastEntry(journal, stage)
    : (lastEntry(journal, 'issue') ??
      lastEntry(journal, 'document-init') ??
      lastEntry(journal, 'manual-review'));

/** The registration of the PDF, if it's complete and the draft's transfer belongs to it. */
export function transferredDocument({ upload }: MerchantInvoiceDraft, journal: ManualInvoiceJournal | null) {
  const entry = lastEntry(journal, 'document-init');
  if (entry?.receipt?.status !== 'completed' || upload?.documentOperationId !== entry.operationId)
    return null;
  const { payload } = entry.request;
  return 'sha256' in payload && isSameContent(upload, payload) ? entry : null;
}

/** What a draft's stage is called while the request is open, and once it's done. */
export const STAGE_NAMES = {
  'manual-review': ['reviewing', 'reviewed'],
  'document-init': ['initializing', 'uploaded'],
  issue: ['submitting', 'confirmed'],
} as const;

/** The journal is written first, so where the two differ, it holds. */
export function projectManualDraft(
  draft: MerchantInvoiceDraft,
  journal: ManualInvoiceJournal | null,
): MerchantInvoiceDraft {
  const last = lastManual(journal);
  if (!last) return draft;
  const [review, document, issue] = MANUAL_STAGES.map((name) => {
    const entry = lastEntry(journal, name);
    // What was typed after a rejection is for the next request.
    return entry?.status === 'rejected' && name !== 'document-init' ? undefined : entry?.request.payload;
  });
  const requestStage = last.request.identity.stage;
  const isDone =
    requestStage === 'document-init' ? transferredDocument(draft, journal) : last.status === 'completed';
  const stage = last.status === 'rejected' ? 'rejected' : STAGE_NAMES[requestStage][isDone ? 1 : 0];
  return {
    ...draft,
    protocolVersion: MANUAL_PROTOCOL,
    reason: review && 'reason' in review ? review.reason : (draft.reason ?? ''),
    file: document ? namedFile.read(document) : draft.file,
    issuedOn: draft.issuedOn ?? '',
    ...(issue &&
      'invoiceNo' in issue && { code: issue.invoiceCode, number: issue.invoiceNo, issuedOn: issue.issuedOn }),
    requestStage,
    requestStatus: last.status === 'prepared' ? 'pending' : last.status,
    stage,
    pending: !['confirmed', 'reviewed', 'rejected'].includes(stage),
    document: null,
  };
}
