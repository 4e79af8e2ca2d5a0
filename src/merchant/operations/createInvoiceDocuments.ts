import { isAhead } from '../../core/dateTime';
import { validatedLessonDownloadUrl } from '../../core/downloadUrl';
import { isDigest } from '../../core/ids';
import { NonpaymentInputError, refusal } from '../../core/messages/inputErrors';
import { serverNow } from '../../core/serverClock';
import { is } from '../../core/shape';
import { merchantRecord } from '../records/merchantFields';
import { isFileReference, type MerchantInvoiceRow } from '../records/merchantInvoice';
import { readStorageGrant } from '../storageGrant';
import { entryPath, isStillOpen, readAgain } from './invoiceLists';
import { MAX_PDF_BYTES } from './manual/manualInvoiceRequest';
import type { OperationsContext } from './operationsContext';

export interface MerchantUploadLease {
  reference: string;
  url: string;
  headers: Record<string, string>;
}

export interface MerchantDocumentLink {
  url: string;
  expiresAt: number;
}

const LINK_LIFETIME_MS = 60_000;

const pdfFacts = is.record({ byteSize: is.integer(1, MAX_PDF_BYTES), sha256: isDigest });
const linkReply = is.record({ available: is.equal(true), expiresAt: isAhead });

export const readUploadLease = (reply: unknown, folder: string): MerchantUploadLease =>
  readStorageGrant(reply, {
    isReference: isFileReference,
    folder,
    faults: ['票据上传授权已失效，请重新核对', '票据上传地址不属于本次授权对象', '票据上传请求头无法确认'],
  });

export function createInvoiceDocuments(context: OperationsContext) {
  const { send, check, bracketed, base, scope } = context;

  /** Allows the upload of an adjustment's PDF. It changes nothing that matters, so it leaves no record. */
  async function documentLease(
    entry: MerchantInvoiceRow,
    file: { byteSize: number; sha256: string },
    confirmed: boolean,
    signal?: AbortSignal,
  ): Promise<MerchantUploadLease> {
    if (entry.kind === 'invoice')
      throw new NonpaymentInputError('普通发票请使用三阶段原文件授权，不能创建旧上传对象');
    check(signal);
    if (!context.writes.invoices || !confirmed) throw new NonpaymentInputError('票据上传未开放或尚未确认');
    const facts = pdfFacts.require(file, refusal('请选择20MB以内的原始PDF票据'));
    if (await context.pendingRecord.read())
      throw new NonpaymentInputError('上次经营操作未确认，暂不上传新票据');

    return bracketed(signal, async () => {
      const fresh = await readAgain(context, entry, signal);
      if (!isStillOpen(fresh, entry)) throw new NonpaymentInputError('票据状态已变化，不能上传');
      const body = JSON.stringify({ fileName: 'invoice.pdf', mimeType: 'application/pdf', ...facts });
      const reply = await send(`${base}/${entryPath(fresh)}/document/init`, { method: 'POST', body, signal });
      return readUploadLease(reply, `tax-invoices/${scope.communityId}/${fresh.kind}/${fresh.id}/`);
    });
  }

  const document = (entry: MerchantInvoiceRow, signal?: AbortSignal): Promise<MerchantDocumentLink> =>
    bracketed(signal, async () => {
      const fresh = await readAgain(context, entry, signal);
      if (!fresh?.documentAvailable) throw new NonpaymentInputError('当前票据没有可查看文件，请重新查询');
      const reply = await send(`/invoices/documents/${entryPath(fresh)}/download`, { signal });
      const expired = refusal('票据查看授权已失效，请重新查询');
      const { expiresAt } = linkReply.require(reply, expired);
      return {
        url: validatedLessonDownloadUrl(merchantRecord(reply).downloadUrl, context.ports.token),
        expiresAt: Math.min(Date.parse(expiresAt), serverNow() + LINK_LIFETIME_MS),
      };
    });

  return { documentLease, document };
}
