import { notifySessionExpiredFromExternal } from '../../../core/api';
import { createViewState } from '../../../core/createViewState';
import { whilePicking } from '../../../core/currentness/whilePicking';
import { ensure } from '../../../core/ensure';
import { userFacingError } from '../../../core/messages/userFacing';
import { fieldsOf } from '../../../core/request/apiError';
import { documentPicker } from '../../../platform/documentPicker';
import { IOSPaidPostEligibilityError, readPaidOffering } from '../paid/paidPostForm';
import {
  afterRefusal,
  afterRestore,
  afterScan,
  type DocumentItem,
  isFinal,
  isUnderWay,
  type KeptDocument,
  type Standing,
} from './documentItem';
import { documentMimeTypes, inspectAgain, inspectDocument, MAX_POST_ATTACHMENTS } from './inspectDocument';
import { type DocumentVisibility, transferDocument, verifyDocument } from './transferDocument';

export interface DocumentListInputs {
  communityId: string;
  token: string;
  /** How many other attachments the post has. */
  existingCount: number;
  disabled: boolean;
  paidEnabled: boolean;
  isCurrent: () => boolean;
}

interface DocumentListState {
  items: DocumentItem[];
  picking: boolean;
  /** Why the last pick failed. */
  message: string;
  messageVisibility: DocumentVisibility;
}

const PICK = 'pick';
let itemsMade = 0;

const newItem = (document: KeptDocument, standing: Standing): DocumentItem => ({
  ...document,
  key: `document-${++itemsMade}`,
  progress: 0,
  ...standing,
});

function reportFailure(error: unknown, label: string, operation: 'read' | 'write'): string {
  if (fieldsOf(error).status === 401) notifySessionExpiredFromExternal();
  return error instanceof IOSPaidPostEligibilityError
    ? error.message
    : userFacingError(error, label, { operation });
}

/** The documents of one post. Each is uploaded and scanned by itself, and several may be at once. */
export function createDocumentList(inputs: () => DocumentListInputs) {
  const view = createViewState<DocumentListState>({
    items: [],
    picking: false,
    message: '',
    messageVisibility: 'preview',
  });
  const { change } = view;
  const items = () => view.getSnapshot().items;
  const running = new Map<string, AbortController>();
  const isOpen = () => inputs().isCurrent() && !inputs().disabled;
  const hasRoomFor = (count: number, others = inputs().existingCount) =>
    count + others <= MAX_POST_ATTACHMENTS;
  const update = (key: string, next: Partial<DocumentItem>) =>
    change({ items: items().map((item) => (item.key === key ? { ...item, ...next } : item)) });

  function begin(key: string, visibility: DocumentVisibility) {
    const { communityId, token, isCurrent: holdsLease } = inputs();
    const own = new AbortController();
    const { signal } = own;
    running.set(key, own);
    const isCurrent = () => !signal.aborted && holdsLease();
    const check = () => ensure(isCurrent(), '附件操作已取消');

    async function authorise(): Promise<void> {
      if (visibility !== 'paid') return;
      ensure(inputs().paidEnabled, '请先启用付费正文，私有附件不会转为公开附件');
      const { attachments } = await readPaidOffering(communityId, token, signal);
      check();
      if (attachments) return;
      throw new IOSPaidPostEligibilityError('当前社群暂未开放付费附件，已停止本次处理，当前输入已保留');
    }
    const end = () => running.get(key) === own && running.delete(key);
    return { communityId, token, signal, isCurrent, check, authorise, end };
  }

  async function pick(visibility: DocumentVisibility = 'preview'): Promise<void> {
    if (!isOpen() || running.has(PICK)) return;
    const { isCurrent, check, authorise, end } = begin(PICK, visibility);
    change({ picking: true, message: '', messageVisibility: visibility });
    try {
      await authorise();
      const types = Object.values(documentMimeTypes);
      const picked = await whilePicking(() =>
        documentPicker.pick({ types, multiple: true, copyToCache: true }),
      );
      if (picked.canceled || !isCurrent()) return;
      const found = await Promise.all(picked.files.map(inspectDocument));
      check();
      ensure(hasRoomFor(found.length + items().length), '图片与文档合计最多 9 个，请减少选择');
      change({
        items: [...items(), ...found.map((file) => newItem({ ...file, visibility }, { stage: 'selected' }))],
      });
    } catch (error) {
      if (isCurrent()) change({ message: reportFailure(error, '文档选择失败，请重试', 'read') });
    } finally {
      if (end()) change({ picking: false });
    }
  }

  /** An attachment that exists is only verified again, so a lost completion costs no second transfer. */
  async function upload(key: string): Promise<void> {
    const item = items().find((one) => one.key === key);
    if (!isOpen() || running.has(key) || !item || isFinal(item)) return;
    const { visibility } = item;
    const { communityId, token, signal, isCurrent, check, authorise, end } = begin(key, visibility);
    function show(next: Partial<DocumentItem>): void {
      if (isCurrent()) update(key, next);
    }
    let { attachmentId } = item;
    show({ stage: attachmentId ? 'verifying' : 'uploading', message: '' });
    try {
      await authorise();
      if (!attachmentId) {
        const file = await inspectAgain(item);
        check();
        const destination = { communityId, token, visibility };
        attachmentId = await transferDocument(file, destination, signal, (progress) => show({ progress }));
        check();
        show({ attachmentId, progress: 100, stage: 'verifying' });
      }
      await authorise();
      show(afterScan((await verifyDocument(attachmentId, token, signal, visibility)).status));
    } catch (error) {
      if (!isCurrent()) return;
      const message = reportFailure(error, '文档处理失败，请重试', 'write');
      show(afterRefusal(error) ?? { stage: 'failed', message });
    } finally {
      end();
    }
  }

  function cancel(key: string): void {
    running.get(key)?.abort();
    running.delete(key);
    update(key, { stage: 'cancelled', message: '已取消，可重试或移除' });
  }

  /** Stops all that runs, and leaves this sentence on the documents that were under way. */
  function interrupt(message: string): void {
    for (const operation of running.values()) operation.abort();
    running.clear();
    const stopped = items().map((item) =>
      isUnderWay(item) ? { ...item, stage: 'cancelled' as const, message } : item,
    );
    change({ items: stopped, picking: false });
  }

  return {
    ...view,
    interrupt,
    cancel,
    pick: (visibility?: DocumentVisibility) => void pick(visibility),
    upload: (key: string) => void upload(key),

    remove(key: string): void {
      cancel(key);
      change({ items: items().filter((item) => item.key !== key) });
    },

    clear(): void {
      interrupt('');
      change({ items: [], message: '' });
    },

    async restore(documents: KeptDocument[], existingCount?: number, isCurrent = () => true): Promise<void> {
      const holdsLease = inputs().isCurrent;
      ensure(
        isCurrent() && isOpen() && running.size === 0 && hasRoomFor(documents.length, existingCount),
        '请先结束当前附件处理，再恢复草稿',
      );
      const restored = await Promise.all(documents.map(async (one) => newItem(one, await afterRestore(one))));
      ensure(holdsLease() && isCurrent(), '账号或页面已变化，未恢复附件');
      change({ items: restored, message: '' });
    },

    /** To be asked right before the post is written. */
    readyIds(): string[] {
      ensure(inputs().isCurrent() && !running.has(PICK), '请先完成文档选择与校验');
      const ids = items().map(({ stage, attachmentId }) => {
        ensure(
          stage === 'ready' && attachmentId,
          '文档全部通过安全检测后才能保存或发布，请先上传、重试或移除',
        );
        return attachmentId;
      });
      ensure(
        inputs().paidEnabled || items().every(({ visibility }) => visibility !== 'paid'),
        '请启用付费正文或移除私有附件，不会将付费文件转为公开附件',
      );
      ensure(hasRoomFor(ids.length), '图片与文档合计最多 9 个');
      return ids;
    },
  };
}
