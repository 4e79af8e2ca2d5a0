/*
 * Makes the network calls of the feedback feature and lets a reply through only after its reader
 * in feedbackReplies has accepted it. Pictures go first: each upload yields a reference and an
 * object key, and submitting needs both, one to send and one to compare with the receipt.
 */
import { withPageParams } from '../../core/paging/pages';
import { type ClientContext, postJson, scopedRequest } from '../../core/request/scopedRequest';
import type { Http } from '../../platform/ports';
import {
  type FeedbackText,
  readFeedbackPage,
  verifyFeedbackReceipt,
  verifyFeedbackUpload,
} from './feedbackReplies';

export interface FeedbackImage {
  uri: string;
  fileName: string;
  mimeType: 'image/jpeg' | 'image/png';
  byteSize: number;
}

interface UploadedImage {
  reference: string;
  objectKey: string;
}

export function createFeedbackClient({
  fetch,
  isCurrent,
  ...session
}: ClientContext & { fetch: Http['fetch'] }) {
  // Called without a signal around the direct fetches, which don't pass through the scoped
  // request.
  function check(signal?: AbortSignal): void {
    if (!isCurrent() || signal?.aborted) throw new Error('本次操作已停止');
  }
  const send = scopedRequest({ ...session, check }, { retryCount: 0, cache: 'no-store' });

  return {
    readPage: async (page: number, pageSize: number, signal: AbortSignal) =>
      readFeedbackPage(await send(withPageParams('/me/feedback', page, pageSize), { signal })),

    // The uri stays on the phone; the server is told only name, type and size.
    async uploadImage({ uri, ...announced }: FeedbackImage): Promise<UploadedImage> {
      const { reference, upload } = verifyFeedbackUpload(
        await postJson(send, '/feedback/attachments/init', announced),
      );
      if (upload.uploadUrl !== null) {
        const body = new Uint8Array(await (await fetch(uri)).arrayBuffer());
        // Reading the file takes time, and the session may have ended meanwhile; the picture then
        // must not leave.
        check();
        const { ok } = await fetch(upload.uploadUrl, { method: 'PUT', headers: upload.headers, body });
        // Fetch doesn't reject on a refusal such as 403, so the status has to be looked at.
        if (!ok) throw new Error('反馈图片安全上传失败');
        check();
      }
      return { reference, objectKey: upload.objectKey };
    },

    /** The server knows no key for this request, so a second one would be a second feedback. */
    async submit(text: FeedbackText, images: readonly UploadedImage[]): Promise<void> {
      const receipt = await postJson(send, '/feedback', {
        ...text,
        imageUrls: images.map(({ reference }) => reference),
      });
      verifyFeedbackReceipt(
        receipt,
        text,
        images.map(({ objectKey }) => objectKey),
      );
    },
  };
}

export type FeedbackClient = ReturnType<typeof createFeedbackClient>;
