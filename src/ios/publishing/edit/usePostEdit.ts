import { useEffect, useState } from 'react';

import { apiRequest } from '../../../core/api';
import { useOperation } from '../../../core/currentness/useOperation';
import type { AccessContext } from '../../../navigation/access';
import type { Navigate } from '../../../navigation/routes';
import { useLatest } from '../../../navigation/useLatest';
import { canManageSocialPost } from '../../../social/socialFormatters';
import { useIOSRouteFocus, useIOSUnsavedChanges } from '../../../ui/ios/routeContext';
import { readFailure, writeFailure } from '../../failureSentences';
import { postPath } from '../../social/socialPost';
import { useIOSDocumentAttachments } from '../documents/useIOSDocumentAttachments';
import { paidPostDraft, paidPostFieldsChanged } from '../paid/paidPostEditRules';
import { emptyIOSPaidPost } from '../paid/paidPostForm';
import { type EditedPost, type ExpectedPostWrite, readEditedPost, verifyPostWrite } from './editedPost';

export interface PostEditProps {
  token: string;
  postId: string;
  accountId: string;
  access: AccessContext | null;
  navigate: Navigate;
}

export const NO_EDIT_RIGHT = '当前账号不能编辑这篇图文，请确认账号或联系社群管理员';

const showing = (post: EditedPost | null, paid = emptyIOSPaidPost) => ({
  post,
  title: post?.title ?? '',
  body: post?.body ?? '',
  paid,
});

/** The editing of one post by one session. */
export function usePostEdit({ token, postId, accountId, access, navigate }: PostEditProps) {
  const [form, setForm] = useState(() => showing(null));
  // A save whose outcome is unknown. No save of this build sets it, so its query button never shows.
  const [unconfirmed, setUnconfirmed] = useState<ExpectedPostWrite | null>(null);
  const route = useLatest(useIOSRouteFocus());
  const { busy, message, run } = useOperation([], {
    sentenceFor: writeFailure('内容保存失败'),
    followsForeground: false,
  });
  const { post, title, body, paid } = form;
  const communityId = post?.communityId ?? '';
  const documents = useIOSDocumentAttachments({ enabled: false, scopeKey: postId, communityId, token });
  const mayEdit =
    access?.userId === accountId &&
    (post?.author.id === accountId || canManageSocialPost(access, communityId));

  useEffect(() => {
    void run(async ({ signal }) => {
      setForm(showing(readEditedPost(await apiRequest(postPath(postId), { signal }, token))));
    }, readFailure('内容加载失败'));
  }, [run, postId, token]);

  // The paid form is empty after a load, and that is no change of the paid part.
  const isPaidChanged = !!post && paid.enabled && paidPostFieldsChanged(post, body, paid);
  useIOSUnsavedChanges(
    !!post && (title !== post.title || body !== post.body || documents.items.length > 0 || isPaidChanged),
  );

  const save = (andPublish: boolean) =>
    run(async ({ isCurrent }) => {
      if (!post) return;
      if (!mayEdit) return NO_EDIT_RIGHT;
      async function write(path: string, method: string, sent?: string): Promise<EditedPost> {
        const written = readEditedPost(await apiRequest(path, { method, body: sent }, token));
        setForm(showing(written));
        return written;
      }
      // What is untouched may have been changed by somebody else meanwhile. Only the text can be left out.
      const newest =
        title === post.title ? readEditedPost(await apiRequest(postPath(post.id), {}, token)) : { title };
      const changes = { title: newest.title.trim(), body: body === post.body ? undefined : body.trim() };
      const saved = await write(postPath(post.id), 'PATCH', JSON.stringify(changes));
      if (!andPublish || saved.status !== 'draft') return '内容已保存';
      const published = await write(`${postPath(post.id)}/publish`, 'POST');
      if (isCurrent()) navigate('postDetail', published.id);
    });

  const confirmSave = (expected: ExpectedPostWrite) =>
    run(async ({ signal, isCurrent }) => {
      const reply = await apiRequest(postPath(postId), { signal, retryCount: 0 }, token);
      if (!isCurrent() || !route.current.focused) return;
      const confirmed = verifyPostWrite(reply, expected);
      setForm(showing(confirmed, paidPostDraft(confirmed)));
      documents.clear();
      setUnconfirmed(null);
      return confirmed.status === 'published' ? '已确认内容发布成功' : '已确认草稿保存成功';
    }, readFailure('保存结果还没确认，请先查询原记录，不要重复提交'));

  return {
    ...form,
    message,
    mayEdit,
    unconfirmed,
    saving: busy && post !== null,
    edit: (next: { title?: string; body?: string }) => setForm((now) => ({ ...now, ...next })),
    save,
    confirmSave,
  };
}
