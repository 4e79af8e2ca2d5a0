import { paidPostUuid } from '../../core/ids';
import { exclusive } from '../../core/journal/exclusive';
import { recordOf } from '../../core/json';
import { NonpaymentInputError, refusal } from '../../core/messages/inputErrors';
import { fieldsOf, isBeingScanned } from '../../core/request/apiError';
import {
  type ClientContext,
  createScopedPaidPostRequest,
  type Send,
  uncached,
} from '../../core/request/scopedRequest';
import { serverNow } from '../../core/serverClock';
import { holdsActively, notAuthorised, requireRight } from '../../core/session/requireRight';
import type { TextStorage } from '../../core/session/sessionStorage';
import { progressWhile } from '../../courses/media/transferCourseFile';
import { MAX_ATTACHMENTS, readPaidAttachment, readPaidAttachments } from '../../social/paid/paidAttachments';
import { grantedPaidCapabilities, paidCapabilitiesPath } from '../paid/paidCapabilities';
import { type InspectedFile, isSameFile, validatePaidAttachmentFile } from './attachmentFileRules';
import {
  attachmentIdsOf,
  isUploaded,
  type JournalOwner,
  openPaidAttachmentJournal,
  type PaidAttachmentEntry as Entry,
  paidAttachmentJournalKey,
} from './paidAttachmentJournal';
import { readPrivateGrant } from './readPrivateGrant';
import { completeAttachment, initAttachment, objectName, type Transfer } from './uploadGrant';

export interface PaidAttachmentPorts extends ClientContext, JournalOwner {
  storage: TextStorage;
  uuid: () => string;
  transfer: Transfer;
  now?: () => number;
}

export type PaidAttachmentUploads = ReturnType<typeof createPaidAttachmentUploads>;

const replacing = (entries: Entry[], changed: Entry) =>
  entries.map((entry) => (entry.localId === changed.localId ? changed : entry));

function requireRoomFor({ fingerprint, byteSize }: InspectedFile, entries: Entry[]): void {
  if (entries.length >= MAX_ATTACHMENTS)
    throw new NonpaymentInputError('每篇图文最多9个附件，请先处理已有附件');
  if (!entries.every(isUploaded)) throw new NonpaymentInputError('请先确认原附件，不要重复选择或上传');
  const isSame = (entry: Entry) => entry.fingerprint === fingerprint && entry.byteSize === byteSize;
  if (entries.some((entry) => entry.phase !== 'sent' && isSame(entry))) {
    throw new NonpaymentInputError('这个文件已在附件列表中，不需要重复上传');
  }
}

/** Uploads the private files of a paid post. Each is in the journal before the server hears of it. */
export function createPaidAttachmentUploads(ports: PaidAttachmentPorts) {
  const { token, isCurrent, storage, uuid, transfer, now = serverNow } = ports;
  const accountId = paidPostUuid(ports.accountId);
  const communityId = paidPostUuid(ports.communityId);
  const lock = { storage, space: 'paid attachments', key: paidAttachmentJournalKey(ports) };
  const scoped = createScopedPaidPostRequest(ports);
  let running: AbortController | null = null;

  function check(signal?: AbortSignal): void {
    if (!token || !isCurrent() || signal?.aborted)
      throw new NonpaymentInputError('账号或页面已变化，请返回原账号查看附件');
  }

  /** The journal and the server, as one operation has them until it's cancelled. */
  function stepsUnder(signal: AbortSignal) {
    const journal = openPaidAttachmentJournal(storage, ports, () => check(signal));
    const send: Send = (path, options) => scoped(path, { ...options, retryCount: 0, signal }, token);

    async function authorise(): Promise<void> {
      await requireRight(send, ports, holdsActively('content.manage'), notAuthorised, uncached);
      const open = grantedPaidCapabilities(await send(paidCapabilitiesPath(communityId), uncached));
      if (!open.publishingEnabled || !open.privateAttachmentsEnabled) {
        throw new NonpaymentInputError('当前社群暂未开放私有附件上传，请保留已有记录');
      }
    }

    /** Null for a reply about another file. */
    async function statusOf(entry: Entry, attachmentId: string) {
      try {
        const attachment = readPaidAttachment(await completeAttachment(send, attachmentId));
        return attachment.id === attachmentId && isSameFile(attachment, entry) ? attachment.status : null;
      } catch (failure) {
        if (isBeingScanned(failure)) return 'pending';
        if (fieldsOf(failure).code === 'OBJECT_SCAN_REJECTED') return 'rejected';
        throw failure;
      }
    }

    async function complete(entries: Entry[], entry: Entry): Promise<Entry> {
      if (!entry.attachmentId) {
        throw new NonpaymentInputError('上次上传准备结果尚未确认，不会重复创建附件，请保留记录并联系管理员');
      }
      await authorise();
      const status = await statusOf(entry, entry.attachmentId);
      if (status === 'rejected') {
        // That verdict is final: no post can carry the file, so it mustn't keep others out.
        await journal.save(entries.filter((one) => one !== entry));
        throw new NonpaymentInputError('附件未通过安全检测');
      }
      if (status !== 'ready') {
        throw new NonpaymentInputError('附件尚未确认，请稍后确认原附件，不会重复上传');
      }
      const ready: Entry = { ...entry, phase: 'ready' };
      await journal.save(replacing(entries, ready));
      return ready;
    }

    return { ...journal, signal, send, authorise, complete };
  }

  async function alone<T>(operation: (steps: ReturnType<typeof stepsUnder>) => Promise<T>): Promise<T> {
    check();
    const busy = refusal('正在处理原附件，请勿重复操作');
    return exclusive(lock, busy, () => {
      running = new AbortController();
      return operation(stepsUnder(running.signal));
    });
  }

  function newEntry({ fileName, mimeType, byteSize, fingerprint }: InspectedFile, others: Entry[]): Entry {
    const localId = paidPostUuid(uuid());
    if (others.some((other) => other.localId === localId))
      throw new NonpaymentInputError('本机附件编号重复，请重新打开页面');
    return { localId, fileName, mimeType, byteSize, fingerprint, attachmentId: null, phase: 'init_unknown' };
  }

  const start = (file: InspectedFile, onProgress: (percent: number) => void) =>
    alone(async ({ signal, load, save, send, authorise, complete }) => {
      validatePaidAttachmentFile(file);
      const others = await load();
      requireRoomFor(file, others);
      await authorise();
      const announced = newEntry(file, others);
      await save([...others, announced]);

      const { attachment, upload } = await initAttachment(send, communityId, file, 'paid');
      const { id, status, ...facts } = readPaidAttachment(attachment);
      if (!isSameFile(facts, file) || status !== 'pending' || attachmentIdsOf(others).includes(id)) {
        throw new NonpaymentInputError('附件准备结果不一致，请保留原记录');
      }
      const created: Entry = { ...announced, attachmentId: id, phase: 'upload_pending' };
      await save([...others, created]);

      const objectKey = `paid-content/${communityId}/${accountId}/${objectName(id, file)}`;
      const report = progressWhile(() => !signal.aborted && isCurrent(), onProgress);
      await transfer(file, readPrivateGrant(upload, objectKey, token, now()), signal, report);
      check(signal);
      return complete([...others, created], created);
    });

  /** Asks the server to complete an attachment. The bytes are never sent again. */
  const confirm = (localId: string) =>
    alone(async ({ load, complete }) => {
      const entries = await load();
      const entry = entries.find((one) => one.localId === localId);
      if (!entry) throw new NonpaymentInputError('未找到原附件，请重新读取记录');
      return isUploaded(entry) ? entry : complete(entries, entry);
    });

  const prepareIds = () =>
    alone(async ({ load, authorise }) => {
      const entries = (await load()).filter(({ phase }) => phase !== 'sent');
      if (entries.length > 0) await authorise();
      if (!entries.every(isUploaded)) throw new NonpaymentInputError('请先确认全部原附件，再保存或发布图文');
      return attachmentIdsOf(entries);
    });

  /** To be called before a request with these files leaves. */
  const markSent = (attachmentIds: readonly string[]) => alone((journal) => journal.markSent(attachmentIds));

  const discardReady = (localId: string) =>
    alone(async ({ load, save }) => {
      const entries = await load();
      const entry = entries.find((one) => one.localId === localId);
      if (!entry || !isUploaded(entry))
        throw new NonpaymentInputError('请先确认原附件，不能移除未知上传记录');
      await save(entries.filter((one) => one !== entry));
    });

  /** Forgets the files that the post, as it was read back, now carries. */
  const acknowledge = (post: unknown, attachmentIds: readonly string[]) =>
    alone(async ({ load, save }) => {
      const entries = await load();
      const offer = readPaidAttachments(post);
      const authorId = recordOf(recordOf(post).author).id;
      const isOwn = offer?.unlocked && offer.communityId === communityId && authorId === accountId;
      const isCarried = (id: string) => {
        const carried = offer?.attachments.find((attachment) => attachment.id === id);
        const entry = entries.find(({ attachmentId }) => attachmentId === id);
        return carried?.status === 'ready' && (!entry || (isUploaded(entry) && isSameFile(entry, carried)));
      };
      if (!isOwn || !attachmentIds.every(isCarried))
        throw new NonpaymentInputError('原内容的附件尚未核对一致，请保留上传记录');
      await save(
        entries.filter(({ attachmentId }) => !attachmentId || !attachmentIds.includes(attachmentId)),
      );
    });

  return {
    restore: openPaidAttachmentJournal(storage, ports, check).load,
    start,
    confirm,
    prepareIds,
    markSent,
    discardReady,
    acknowledge,
    cancel: (): void => running?.abort(),
  };
}
