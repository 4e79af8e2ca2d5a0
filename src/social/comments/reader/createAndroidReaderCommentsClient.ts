/*
 * Fetches one numbered page of a post's comments and returns it only after the whole answer has
 * been checked against the post and the page asked for. The post id is read once, when the client
 * is made; the page numbers are checked before each request.
 */
import { nativeEntityId } from '../../../core/ids';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { withPageParams } from '../../../core/paging/pages';
import { type NonpaymentScope, scopedNonpaymentRequest } from '../../../core/request/scopedRequest';
import { checkPageRequest, incompletePage, readAndroidReaderCommentPage } from './readerCommentPage';

export interface ReaderCommentsClientOptions extends NonpaymentScope {
  postId: string;
  enabled: boolean;
}

export type ReaderCommentsClient = ReturnType<typeof createAndroidReaderCommentsClient>;

export function createAndroidReaderCommentsClient(options: ReaderCommentsClientOptions) {
  const postId = nativeEntityId(options.postId);
  const send = scopedNonpaymentRequest(options);
  return {
    async page(page: number, pageSize: number, signal?: AbortSignal) {
      if (!options.enabled) throw new NonpaymentInputError('评论分页暂未开放');
      if (signal?.aborted) throw incompletePage();
      checkPageRequest(page, pageSize);
      const path = withPageParams(`/posts/${postId}/comments/page`, page, pageSize);
      const answer = await send(path, { method: 'GET', signal });
      // An answer can still arrive after the caller has given up, so the signal is looked at again
      // before anything is read.
      if (signal?.aborted) throw incompletePage();
      return readAndroidReaderCommentPage(answer, postId, page, pageSize);
    },
  };
}
