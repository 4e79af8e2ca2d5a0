import { isDateTime } from '../../core/dateTime';
import { isRecord, recordOf } from '../../core/json';
import { isBeingScanned } from '../../core/request/apiError';
import type { Send } from '../../core/request/scopedRequest';
import { pause } from '../../core/request/timeLimit';
import type { UploadLease } from '../../courses/media/transferCourseFile';
import { systemClock } from '../../platform/clock';
import { extensionOf, type FileFacts, type InspectedFile } from './attachmentFileRules';

const MAX_WAITS = 15;

/** Where the bytes of a new attachment go, and until when. Null is no limit. */
export interface UploadGrant extends UploadLease {
  expiresAt: number | null;
}

export type Transfer = (
  file: InspectedFile,
  lease: UploadLease,
  signal: AbortSignal,
  onProgress: (percent: number) => void,
) => Promise<void>;

/** Asks the server for a new attachment. Each call makes another one. */
export async function initAttachment(
  send: Send,
  communityId: string,
  { fileName, mimeType, byteSize }: FileFacts,
  visibility: 'preview' | 'paid',
) {
  const body = JSON.stringify({ fileName, mimeType, byteSize, visibility });
  const path = `/communities/${encodeURIComponent(communityId)}/attachments/init`;
  const { attachment, upload } = recordOf(await send(path, { method: 'POST', body }));
  return { attachment, upload };
}

export const completeAttachment = (send: Send, id: string): Promise<unknown> =>
  send(`/attachments/${encodeURIComponent(id)}/complete`, { method: 'POST' });

/**
 * Waits out a safety check that goes on for a while after the file has arrived. A caller who has gone ends this, as
 * its `send` then refuses; one who cancels ends it at once.
 */
export async function completeScanned(send: Send, id: string, signal?: AbortSignal): Promise<unknown> {
  for (let waits = 0; ; waits += 1) {
    try {
      return await completeAttachment(send, id);
    } catch (failure) {
      if (!isBeingScanned(failure) || waits === MAX_WAITS) throw failure;
    }
    await pause(systemClock, 2000, signal);
  }
}

/** The last part of an attachment's key in the storage. */
export const objectName = (id: string, { fileName, mimeType }: FileFacts): string =>
  `${id}.${mimeType === 'image/jpeg' ? 'jpg' : extensionOf(fileName)}`;

/** The headers of a grant for a PUT of this very object; null for any other grant. */
export function grantedHeaders(upload: unknown, expectedKey: string): Record<string, unknown> | null {
  const { method, objectKey, headers } = recordOf(upload);
  return method === 'PUT' && objectKey === expectedKey && isRecord(headers) ? headers : null;
}

/** The headers go to the storage as they are, so none may carry the session or lead elsewhere. */
export function areSafeHeaders(
  headers: Record<string, unknown>,
  token: string,
): headers is Record<string, string> {
  return Object.entries(headers).every(
    ([name, value]) =>
      /^[A-Za-z0-9-]+$/.test(name) &&
      !/^(cookie|host)$/i.test(name) &&
      typeof value === 'string' &&
      !/[\r\n]/.test(value) &&
      !value.includes(token) &&
      !(/^authorization$/i.test(name) && /^Bearer\s/i.test(value)),
  );
}

/** The end of a grant in milliseconds: null when it has none, undefined when it can't be read. */
export function grantExpiry(upload: unknown): number | null | undefined {
  const { expiresAt } = recordOf(upload);
  if (expiresAt === null) return null;
  return isDateTime(expiresAt) ? Date.parse(expiresAt) : undefined;
}

export const isUnexpired = (expiresAt: number | null, now: number): boolean =>
  expiresAt === null || expiresAt > now;
