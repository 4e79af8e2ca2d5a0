import { ensure } from '../../core/ensure';
import { type ClientContext, scopedRequest, type Send } from '../../core/request/scopedRequest';
import { serverNow } from '../../core/serverClock';
import {
  type InspectedFile,
  isOnPhone,
  isSameFile,
  type LocalFile,
  validatePaidAttachmentFile,
} from './attachmentFileRules';
import { readPendingAttachment, readPublicGrant, readReadyAttachment } from './publicAttachmentReplies';
import {
  completeScanned,
  initAttachment,
  isUnexpired,
  objectName,
  type Transfer,
  type UploadGrant,
} from './uploadGrant';

export interface PublicPostUploadPorts extends Omit<ClientContext, 'onSessionExpired'> {
  communityId: string;
  /** Proves the owner's right again, or fails with the owner's error. */
  authorize: () => Promise<unknown>;
  /** The file with its present MD5, or the owner's error when it's gone or has another size. */
  inspect: (file: LocalFile) => Promise<InspectedFile>;
  transfer: Transfer;
  now?: () => number;
}

/** How far one file has come. It only moves forward. */
interface Attempt {
  file: InspectedFile;
  id?: string;
  grant?: UploadGrant;
  transferred?: boolean;
  /** Known once the attachment is ready. */
  publicUrl?: string;
}

const MAX_ATTEMPTS = 27;

const changed = () => new Error('账号、社群或页面已变化，请回到当前页面重新核对附件');

export type PublicPostUpload = ReturnType<typeof createAndroidPublicPostUpload>;

/** Makes public attachments of files on the phone: never two of one file, for as long as it remembers them. */
export function createAndroidPublicPostUpload(ports: PublicPostUploadPorts) {
  const { communityId, token, request, isCurrent, authorize, inspect, transfer, now = serverNow } = ports;
  const attempts = new Map<string, Attempt>();
  let running: AbortController | null = null;

  function assertCurrent(): void {
    if (!token || !isCurrent()) throw changed();
  }

  function check(): void {
    assertCurrent();
    if (running?.signal.aborted) throw changed();
  }

  async function inspected(chosen: LocalFile): Promise<InspectedFile> {
    ensure(isOnPhone(chosen.uri), '请选择可读取的本机附件');
    const file = await inspect(chosen);
    check();
    validatePaidAttachmentFile(file);
    ensure(file.uri === chosen.uri && isSameFile(file, chosen), '本机附件已变化，请重新选择并核对');
    return file;
  }

  async function begin(key: string, file: InspectedFile, send: Send): Promise<Attempt> {
    if (attempts.size >= MAX_ATTEMPTS) throw new Error('当前附件尝试较多，请先保存本机草稿后重新进入');
    const attempt: Attempt = { file };
    attempts.set(key, attempt);
    const { attachment, upload } = await initAttachment(send, communityId, file, 'preview');
    attempt.id = readPendingAttachment(attachment, file);
    const objectKey = `communities/${communityId}/content/${objectName(attempt.id, file)}`;
    attempt.grant = readPublicGrant(upload, objectKey, token);
    return attempt;
  }

  async function sendBytes({ file, grant }: Attempt, signal: AbortSignal): Promise<void> {
    ensure(
      grant && isUnexpired(grant.expiresAt, now()),
      '原附件上传授权不可用或已过期，请保留本机草稿并联系管理员',
    );
    check();
    await transfer(file, grant, signal, () => {});
    check();
  }

  async function carryOn(chosen: LocalFile, signal: AbortSignal): Promise<string> {
    const send = scopedRequest({ request, token, check, failureFirst: true }, { retryCount: 0, signal });
    const file = await inspected(chosen);
    const key = JSON.stringify([file.uri, file.fileName]);
    const earlier = attempts.get(key);
    if (earlier && (earlier.file.fingerprint !== file.fingerprint || !isSameFile(earlier.file, file))) {
      throw new Error('原附件已变化，未创建替代附件，请重新核对');
    }
    await authorize();
    check();

    const attempt = earlier ?? (await begin(key, file, send));
    const { id } = attempt;
    ensure(id, '原附件准备结果尚未确认；不会重复创建附件，请保留本机草稿并联系管理员');
    if (attempt.publicUrl) return id;
    if (!attempt.transferred) await sendBytes(attempt, signal);
    attempt.transferred = true;
    await authorize();
    attempt.publicUrl = readReadyAttachment(await completeScanned(send, id, signal), file, id, token);
    return id;
  }

  return {
    /** Answers the attachment's id once it's ready. After a failure, the next call goes on from there. */
    async upload(file: LocalFile): Promise<string> {
      assertCurrent();
      ensure(!running, '正在处理附件，请勿重复发布');
      running = new AbortController();
      try {
        return await carryOn(file, running.signal);
      } finally {
        running = null;
      }
    },
    publicReference(id: string): string {
      assertCurrent();
      const url = [...attempts.values()].find((attempt) => attempt.id === id)?.publicUrl;
      ensure(url, '图片尚未完成安全检查，请稍后重试');
      return url;
    },
    assertCurrent,
    cancel: (): void => running?.abort(),
    /** Forgets all files, unless one is being uploaded. */
    reset(): void {
      if (!running) attempts.clear();
    },
  };
}
