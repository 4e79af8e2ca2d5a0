import { isRecord, isSafeInteger, type JsonRecord, recordOf } from '../../core/json';
import { labelFor } from '../../core/labels';
import { isFilledText } from '../../core/text';
import { safeAttachmentUrl } from './attachmentUrl';

/** A file of a post, as the server sent it: of any type, and in any state of the server's checks. */
export interface PostAttachment extends JsonRecord {
  id: string;
  kind: 'image' | 'file';
  fileName: string;
  mimeType: string;
  status: string;
  publicUrl?: string | null;
}

export interface VisibleAttachment {
  attachment: PostAttachment;
  /** Opened with a grant of its own, so it needs no public address. */
  paid: boolean;
}

/** A picture that anyone may see. */
export interface PublicPostAttachment {
  id: string;
  publicUrl: string;
}

const recordsAmong = (list: unknown): JsonRecord[] => (Array.isArray(list) ? list.filter(isRecord) : []);
const isPublic = ({ visibility }: JsonRecord) => visibility === undefined || visibility === 'preview';
const urlOf = ({ publicUrl }: JsonRecord) =>
  typeof publicUrl === 'string' ? safeAttachmentUrl(publicUrl) : null;

function isPostAttachment(entry: JsonRecord): entry is PostAttachment {
  const { id, kind, fileName, mimeType, status, publicUrl } = entry;
  return (
    typeof id === 'string' &&
    id !== '' &&
    [fileName, mimeType, status, publicUrl ?? ''].every((text) => typeof text === 'string') &&
    (kind === 'image' || kind === 'file')
  );
}

/** The lists of a post; a paid file can stand in both of them, and must then not be shown as a public one. */
function attachmentsOf(post: unknown) {
  const record = recordOf(post);
  const paidContent = recordOf(record.paidContent);
  return {
    free: recordsAmong(record.attachments).filter(isPublic),
    paid: recordsAmong(paidContent.attachments),
    isUnlocked: paidContent.unlocked === true,
  };
}

/** What a reader of this post sees of its files: the free ones, then those that were paid for. */
export function accessiblePostAttachments(post: unknown): VisibleAttachment[] {
  const { free, paid, isUnlocked } = attachmentsOf(post);
  const paidIds = new Set(paid.map(({ id }) => id));
  const paidUrls = new Set(paid.map(urlOf));
  const previews = free.filter(isPostAttachment).filter((entry) => {
    const url = urlOf(entry);
    return !paidIds.has(entry.id) && (url === null || !paidUrls.has(url));
  });
  const bought = isUnlocked
    ? paid.filter(isPostAttachment).filter(({ visibility }) => visibility === 'paid')
    : [];
  return [
    ...previews.map((attachment) => ({ attachment, paid: false })),
    ...bought.map((attachment) => ({ attachment, paid: true })),
  ];
}

/** The files of a post that anyone may load, without any that belongs to its paid part. */
export function readAndroidPublicPostAttachments(post: unknown): PublicPostAttachment[] {
  const { free, paid } = attachmentsOf(post);
  const place = (url: string | null) => url?.replace(/#.*/, '');
  const paidIds = new Set(paid.map(({ id }) => id));
  const paidPlaces = new Set(paid.map((entry) => place(urlOf(entry))));
  return free.flatMap((entry) => {
    const publicUrl = urlOf(entry);
    const { id } = entry;
    const isFree = isFilledText(id) && !paidIds.has(id) && !paidPlaces.has(place(publicUrl));
    return isFree && publicUrl ? [{ id, publicUrl }] : [];
  });
}

const IMAGE_TYPES = ['image/jpeg', 'image/png', 'image/webp', 'image/gif'];
const FILE_LABELS = {
  'application/pdf': 'PDF',
  'application/zip': 'ZIP',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document': 'Word',
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet': 'Excel',
  'application/vnd.openxmlformats-officedocument.presentationml.presentation': 'PowerPoint',
  'text/plain': 'TXT',
};

/** What the reader is told that a file is; null for a type that the app doesn't open. */
export function attachmentType({ kind, mimeType }: Pick<PostAttachment, 'kind' | 'mimeType'>): string | null {
  if (kind === 'image') return IMAGE_TYPES.includes(mimeType) ? '图片' : null;
  return kind === 'file' ? labelFor(FILE_LABELS, mimeType, '') || null : null;
}

export function canOpenAttachment({ attachment, paid }: VisibleAttachment): boolean {
  const isOpenable = attachment.status === 'ready' && attachmentType(attachment) !== null;
  return isOpenable && (paid || urlOf(attachment) !== null);
}

export function attachmentSize(bytes: unknown): string {
  if (!isSafeInteger(bytes, 0)) return '大小未知';
  if (bytes < 1024) return `${bytes} B`;
  return bytes < 1024 ** 2 ? `${(bytes / 1024).toFixed(1)} KiB` : `${(bytes / 1024 ** 2).toFixed(1)} MiB`;
}
