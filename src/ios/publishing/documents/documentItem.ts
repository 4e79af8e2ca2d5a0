/*
 * Defines a document attached to a post and works out which stage it should be in. A scan status,
 * a failed request and a reopened draft each become a partial item that names at least the stage.
 * A refusal about the scan is routed through the same mapping as a scan report, so both end in the
 * same stage and sentence.
 */
import { labelFor } from '../../../core/labels';
import { fieldsOf } from '../../../core/request/apiError';
import type { LocalFile } from '../../../publishing/attachments/attachmentFileRules';
import { inspectAgain } from './inspectDocument';
import type { DocumentVisibility } from './transferDocument';

/** What a draft keeps of a document. */
export interface KeptDocument extends LocalFile {
  visibility: DocumentVisibility;
  attachmentId?: string;
}

export interface DocumentItem extends KeptDocument {
  key: string;
  stage: 'selected' | 'uploading' | 'verifying' | 'ready' | 'rejected' | 'pending' | 'failed' | 'cancelled';
  progress: number;
  message?: string;
}

export type Standing = Pick<DocumentItem, 'stage'> & Partial<DocumentItem>;

export const isUnderWay = ({ stage }: DocumentItem): boolean =>
  stage === 'uploading' || stage === 'verifying';
export const isFinal = ({ stage }: DocumentItem): boolean => stage === 'ready' || stage === 'rejected';

/**
 * Copies just the kept fields, so passing a whole item sheds its key, stage, progress and message.
 * Without an id the property is left out altogether rather than set to undefined.
 */
export const keptDocument = ({
  uri,
  fileName,
  mimeType,
  byteSize,
  visibility,
  attachmentId,
}: KeptDocument) => ({
  uri,
  fileName,
  mimeType,
  byteSize,
  visibility,
  ...(attachmentId ? { attachmentId } : {}),
});

/** A state that we don't know is never taken for success. */
export function afterScan(status: unknown): Standing {
  if (status === 'ready') return { stage: 'ready', message: '安全检测已通过' };
  if (status === 'rejected') return { stage: 'rejected', message: '未通过安全检测，请移除并更换文档' };
  return { stage: 'pending', message: '安全检测中，请稍后重新校验' };
}

/** Null for a failure that says nothing about the file. */
export function afterRefusal(error: unknown): Standing | null {
  const { code } = fieldsOf(error);
  if (code === 'OBJECT_MISSING') {
    // The id is set to undefined explicitly: spread over an item, that overwrites the old id,
    // whereas leaving it out would keep an id whose object is gone.
    return { stage: 'failed', message: '上传文件已失效，请重新上传', attachmentId: undefined, progress: 0 };
  }
  // OBJECT_SCAN_REJECTED, for example, becomes 'rejected' and gets the stage and sentence of a
  // rejected scan. Other codes find no entry and end as null.
  const scan = labelFor({ OBJECT_SCAN_PENDING: 'pending', OBJECT_SCAN_REJECTED: 'rejected' }, code, '');
  return scan ? afterScan(scan) : null;
}

export async function afterRestore(document: KeptDocument): Promise<Standing> {
  // A kept document has no stage, so one with an id returns as pending even if its scan had passed
  // before. The local file isn't inspected here.
  if (document.attachmentId) return { stage: 'pending', message: '草稿附件需重新校验后才能发布' };
  return inspectAgain(document).then(
    () => ({ stage: 'selected', message: '草稿附件尚未上传' }),
    () => ({ stage: 'failed', message: '原本机文件暂不可读，请重新选择；图文内容仍保留' }),
  );
}
