/*
 * Uploads one document in two phases that the caller runs in order. The first asks the server for
 * a grant, checks it, puts the file at the granted address and answers the attachment id. The
 * second completes that id and returns the server's record of it. Both share one abort signal and
 * one visibility test.
 */
import { apiRequest } from '../../../core/api';
import { ensure } from '../../../core/ensure';
import { recordOf } from '../../../core/json';
import type { Send } from '../../../core/request/scopedRequest';
import { serverNow } from '../../../core/serverClock';
import { parseUrl } from '../../../core/url';
import type { LocalFile } from '../../../publishing/attachments/attachmentFileRules';
import { completeAttachment, initAttachment } from '../../../publishing/attachments/uploadGrant';
import { putGrant } from '../../uploads/putGrant';
import { putWithin } from '../../uploads/putWithin';

export type DocumentVisibility = 'preview' | 'paid';

interface Destination {
  communityId: string;
  token: string;
  visibility?: DocumentVisibility;
}

export function requireActiveTransfer(signal: AbortSignal): void {
  ensure(!signal.aborted, '文档上传已取消');
}

/**
 * Wraps API calls so that the signal is checked on both sides of the request. A reply that arrives
 * after an abort is dropped, and the next step doesn't start from it.
 */
const sender =
  (token: string, signal: AbortSignal): Send =>
  async (path, options) => {
    requireActiveTransfer(signal);
    const reply = await apiRequest(
      path,
      { ...options, signal, retryCount: 0, suppressSessionExpiry: true },
      token,
    );
    requireActiveTransfer(signal);
    return reply;
  };

/** A paid document must never have a public address. */
function isDocumentFor(attachment: unknown, wanted: DocumentVisibility): boolean {
  const { kind, visibility, publicUrl } = recordOf(attachment);
  // A record without a visibility counts as preview. For a paid document `publicUrl` must be
  // exactly null: a record that merely lacks the field is refused.
  return kind === 'file' && (visibility ?? 'preview') === wanted && (wanted !== 'paid' || publicUrl === null);
}

/** Makes a new attachment of the file, and answers its id. The server has yet to scan it. */
export async function transferDocument(
  file: LocalFile,
  { communityId, token, visibility = 'preview' }: Destination,
  signal: AbortSignal,
  onProgress: (percent: number) => void,
): Promise<string> {
  const reply = await initAttachment(sender(token, signal), communityId, file, visibility);
  const grant = putGrant.read(reply);
  ensure(grant, '文档上传暂不可用，请稍后重试');
  ensure(isDocumentFor(reply.attachment, visibility), '文档可见范围与上传授权不匹配，已停止上传');
  const { uploadUrl: url, headers, expiresAt } = grant.upload;
  const address = parseUrl(url);
  ensure(address, '文档上传地址无效，已停止上传');
  ensure(
    address.protocol === 'https:' && !address.username && !address.password,
    '文档上传地址不安全，已停止上传',
  );
  // Expiry is compared with the server's clock, so a wrong clock on the phone doesn't decide
  // whether the grant still holds.
  ensure(expiresAt > serverNow(), '上传授权已过期，请重试');

  // A rejected put becomes null instead of throwing, which lets the checks below choose the
  // sentence. The abort check must come first, or a cancelled upload would be reported as a
  // network failure.
  const status = await putWithin(120_000, { uri: file.uri, url, headers }, signal, onProgress).catch(
    () => null,
  );
  requireActiveTransfer(signal);
  ensure(status !== 'CLIENT_TIMEOUT', '文档上传超时，请检查网络后重试');
  // 200 and 204 pass; 304, 403 and null fail.
  ensure(typeof status === 'number' && status >= 200 && status < 300, '文档上传失败，请检查网络后重试');
  return grant.attachment.id;
}

/** The attachment as the server has it. Its `status` tells how the scan stands. */
export async function verifyDocument(
  id: string,
  token: string,
  signal: AbortSignal,
  visibility: DocumentVisibility = 'preview',
) {
  const attachment = recordOf(await completeAttachment(sender(token, signal), id));
  // The id is compared too, so a reply about another attachment can't confirm this one.
  ensure(attachment.id === id && isDocumentFor(attachment, visibility), '文档校验结果不匹配，已停止提交');
  return attachment;
}
