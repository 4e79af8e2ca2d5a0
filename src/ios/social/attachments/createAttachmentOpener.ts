import { apiRequest, notifySessionExpiredFromExternal } from '../../../core/api';
import { createViewState } from '../../../core/createViewState';
import { isOneOf, recordOf } from '../../../core/json';
import { fieldsOf } from '../../../core/request/apiError';
import { serverNow } from '../../../core/serverClock';
import { textOf } from '../../../core/text';
import { links } from '../../../platform/links';
import { safeAttachmentUrl } from '../../../social/attachments/attachmentUrl';
import {
  accessiblePostAttachments,
  canOpenAttachment,
  type VisibleAttachment,
} from '../../../social/attachments/postAttachments';
import { postPath, type SocialPost } from '../socialPost';

const UNAVAILABLE = '附件暂时无法打开，请检查网络或权限后重试';
const EXPIRED = '附件链接已过期，请重新点按获取';
const UNSUPPORTED = '系统暂不支持打开此文件，请换用支持该格式的应用';
const SENTENCES = new Map<unknown, string>([
  [401, '登录已失效，请重新登录后打开附件'],
  [403, '当前账号没有访问此附件的权限'],
  [404, '附件不存在或已不可用'],
  [410, EXPIRED],
]);

/** A link holds for a minute; the second more allows for clocks that differ. */
const LONGEST_GRANT_MS = 61_000;

class AttachmentRefusal extends Error {}

export const entryKey = ({ attachment, paid }: VisibleAttachment) =>
  `${paid ? 'paid' : 'preview'}:${attachment.id}`;

const isSameFile = (one: VisibleAttachment, other: VisibleAttachment) =>
  entryKey(one) === entryKey(other) &&
  one.attachment.kind === other.attachment.kind &&
  one.attachment.mimeType === other.attachment.mimeType;

export function readAttachmentGrant(reply: unknown, now: number): { url: string; expiresAt: number } {
  const grant = recordOf(reply);
  const expiresAt = Date.parse(textOf(grant.expiresAt));
  if (!(expiresAt > now && expiresAt <= now + LONGEST_GRANT_MS)) throw new AttachmentRefusal(EXPIRED);
  const address = textOf(grant.downloadUrl);
  const url = /^https:\/\//i.test(address) ? safeAttachmentUrl(address) : null;
  if (!url) throw new AttachmentRefusal(UNAVAILABLE);
  return { url, expiresAt };
}

interface AttachmentOpenerOptions {
  post: SocialPost;
  token: string;
  onAccessRevoked: () => void;
}

/** Hands a file of one record of a post to the system, once the server has confirmed that the reader may have it. */
export function createAttachmentOpener({ post, token, onAccessRevoked }: AttachmentOpenerOptions) {
  const idle = { pending: '', error: '', target: '' };
  const { getSnapshot, subscribe, change } = createViewState(idle);
  let running: AbortController | null = null;

  /** The file as the server shows it now; nothing when the reader has lost it or the paid part. */
  function stillGranted(reply: unknown, entry: VisibleAttachment): VisibleAttachment | undefined {
    const { id, paidContent } = recordOf(reply);
    const isLockedAgain = post.paidContent?.unlocked && recordOf(paidContent).unlocked !== true;
    if (id !== post.id || isLockedAgain) return undefined;
    const fresh = accessiblePostAttachments(reply).find((other) => isSameFile(other, entry));
    return fresh && canOpenAttachment(fresh) ? fresh : undefined;
  }

  async function handOver(entry: VisibleAttachment, signal: AbortSignal): Promise<void> {
    const get = (path: string) =>
      apiRequest(postPath(post.id) + path, { signal, retryCount: 0, suppressSessionExpiry: true }, token);
    const fresh = stillGranted(await get(''), entry);
    if (signal.aborted) return;
    if (!fresh) {
      onAccessRevoked();
      throw new AttachmentRefusal(UNAVAILABLE);
    }
    const { id, publicUrl } = fresh.attachment;
    const { url, expiresAt } = fresh.paid
      ? readAttachmentGrant(await get(`/paid-attachments/${encodeURIComponent(id)}`), serverNow())
      : { url: safeAttachmentUrl(publicUrl), expiresAt: Infinity };
    if (signal.aborted) return;
    if (!url) throw new AttachmentRefusal(UNAVAILABLE);
    if (!(await links.canOpen(url))) throw new AttachmentRefusal(UNSUPPORTED);
    if (signal.aborted) return;
    if (expiresAt <= serverNow()) throw new AttachmentRefusal(EXPIRED);
    await links.open(url);
  }

  async function openFile(entry: VisibleAttachment): Promise<void> {
    if (running || !canOpenAttachment(entry)) return;
    running = new AbortController();
    const { signal } = running;
    change({ ...idle, pending: entryKey(entry) });
    try {
      await handOver(entry, signal);
    } catch (cause) {
      if (signal.aborted) return;
      const { status } = fieldsOf(cause);
      if (status === 401) notifySessionExpiredFromExternal();
      if (isOneOf([401, 403, 404], status)) onAccessRevoked();
      const error =
        cause instanceof AttachmentRefusal ? cause.message : (SENTENCES.get(status) ?? UNAVAILABLE);
      change({ error, target: entryKey(entry) });
    } finally {
      running = null;
      change({ pending: '' });
    }
  }

  return { getSnapshot, subscribe, openFile, open: () => () => running?.abort() };
}
