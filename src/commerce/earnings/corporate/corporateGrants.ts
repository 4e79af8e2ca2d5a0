import { isDateTime } from '../../../core/dateTime';
import { UserInputError } from '../../../core/messages/inputErrors';
import { type Checked, is } from '../../../core/shape';
import { validatedLessonDownloadUrl } from '../../../core/downloadUrl';
import { readerOf } from '../records/refusals';
import { corporateId, corporateObject, corporateTime } from './corporateValues';
import { corporateState } from './corporateWithdrawal';

export interface CorporateDocumentGrant {
  url: string;
  expiresAt: number;
}

export interface CorporateUploadLease extends CorporateDocumentGrant {
  documentId: string;
  headers: Record<string, string>;
}

function safeHeader([name, value]: [string, unknown]): [string, string] {
  const isType = name.toLowerCase() === 'content-type';
  const isKnown = isType ? value === 'application/pdf' : /^x-oss-[a-z0-9-]+$/i.test(name);
  if (!isKnown || typeof value !== 'string' || /[\r\n]/.test(value))
    throw new UserInputError('上传授权头不安全');
  return [name, value];
}

export function corporateLease(reply: unknown, token: string, now: number): CorporateUploadLease {
  const fields = corporateObject(reply);
  const upload = corporateObject(fields.upload);
  const headers = corporateObject(upload.headers);
  const expiresAt = Date.parse(corporateTime(upload.expiresAt));
  if (upload.method !== 'PUT' || expiresAt <= now) throw new UserInputError('原上传授权已失效，请保留原任务');
  return {
    headers: Object.fromEntries(Object.entries(headers).map(safeHeader)),
    documentId: corporateId(fields.documentId),
    url: validatedLessonDownloadUrl(upload.uploadUrl, token),
    expiresAt,
  };
}

export function corporateDownload(reply: unknown, token: string, now: number): CorporateDocumentGrant {
  const fields = corporateObject(reply);
  const expiresAt = Date.parse(corporateTime(fields.expiresAt));
  if (expiresAt <= now) throw new UserInputError('材料查看授权已过期');
  return { url: validatedLessonDownloadUrl(fields.downloadUrl, token), expiresAt };
}

const originalUploadOf = (documentId: string, byteSize: number) =>
  is.record({
    documentId: is.equal(documentId),
    byteSize: is.equal(byteSize),
    uploadExpiresAt: isDateTime,
    linkedToInvoice: is.boolean,
    verified: is.boolean,
    uploadPresence: is.equal('not_checked'),
    withdrawalState: corporateState,
  });
/** That an upload was granted. It says nothing of whether the file has arrived. */
export type CorporateOriginalUpload = Checked<typeof originalUploadOf>;

export const readOriginalUpload = (reply: unknown, documentId: string, byteSize: number) =>
  readerOf(
    originalUploadOf(documentId, byteSize),
    '原上传责任信息待确认，不能创建新授权',
  )(corporateObject(reply));
