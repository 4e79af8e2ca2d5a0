import { apiRequest } from '../../../core/api';
import { ensure } from '../../../core/ensure';
import { recordOf } from '../../../core/json';
import { postJson, type Send } from '../../../core/request/scopedRequest';
import { isFilledText } from '../../../core/text';
import { uploads } from '../../../platform/uploads';
import type { LocalFile } from '../../../publishing/attachments/attachmentFileRules';
import { completeScanned, initAttachment } from '../../../publishing/attachments/uploadGrant';
import { assertServerPermission, type Publisher } from '../../../publishing/publishPermission';
import { openScreenRequest } from '../../openScreenRequest';
import { putGrant } from '../../uploads/putGrant';
import type { MainPublishKind } from '../quick/mainPublishFields';
import { KIND_PATHS } from '../quick/publishQuickForm';
import type { ComposerForm, ComposerMode } from './composerForm';

export interface Author extends Publisher {
  token: string;
}

const PUBLISHED = {
  post: ['图文已发布到当前社群，无需平台审核', '图文已发布到当前社群，并已进入平台广场待审核队列'],
  activity: ['活动已发布到当前社群', '活动已发布，并提交平台广场审核'],
  course: ['课堂概览和首节图文课已发布', '课堂已发布，并提交平台广场审核'],
} as const;

function submitToPlaza(send: Send, communityId: string, subjectType: ComposerMode, created: unknown) {
  const subjectId = recordOf(created).id;
  ensure(isFilledText(subjectId), '广场投稿结果尚未确认');
  return postJson(send, '/plaza/submissions', { communityId, subjectType, subjectId });
}

function isPublicImage(attachment: unknown): boolean {
  const { kind, visibility } = recordOf(attachment);
  return kind === 'image' && visibility !== 'paid';
}

async function uploadImage(send: Send, communityId: string, image: LocalFile): Promise<string> {
  const reply = await initAttachment(send, communityId, image, 'preview');
  const grant = putGrant.read(reply);
  ensure(grant && isPublicImage(reply.attachment), '图片上传授权不可用');
  const { id } = grant.attachment;
  const { uploadUrl: url, headers } = grant.upload;
  const { status } = await uploads.start({ uri: image.uri, url, method: 'PUT', headers, onProgress() {} })
    .done;
  ensure(status >= 200 && status < 300, '图片直传失败');
  const completed = recordOf(await completeScanned(send, id));
  ensure(
    completed.id === id && isPublicImage(completed) && completed.status === 'ready',
    '图片仍在校验或结果不匹配，已保留图文与所选图片',
  );
  return id;
}

/** Sends nothing further once the screen has gone. It answers the sentence for its success. */
export async function publishPost(
  author: Author & { mayUsePlaza: boolean },
  { title, body, assets, submitToPlaza: isTicked }: ComposerForm,
  status: 'draft' | 'published',
  isCurrent: () => boolean,
): Promise<string | void> {
  const { communityId, token } = author;
  const send = openScreenRequest({ token, isCurrent });
  const toPlaza = status === 'published' && isTicked;
  await assertServerPermission(author, 'post');
  if (toPlaza && isCurrent()) await assertServerPermission(author, 'plaza');

  const attachmentIds: string[] = [];
  for (const image of assets) attachmentIds.push(await uploadImage(send, communityId, image));
  const created = await postJson(send, `/communities/${communityId}/posts`, {
    title,
    body,
    attachmentIds,
    status,
  });
  if (status === 'draft') return '草稿与图片已保存';
  const isSubmitted = toPlaza && author.mayUsePlaza;
  if (isSubmitted) await submitToPlaza(send, communityId, 'post', created);
  return PUBLISHED.post[isSubmitted ? 1 : 0];
}

/** Runs to its end, whatever becomes of the screen. */
export async function publishQuickItem(
  author: Author,
  kind: MainPublishKind,
  body: object,
  toPlaza: boolean,
) {
  const { communityId, token } = author;
  const send: Send = (path, options) => apiRequest(path, options, token);
  await assertServerPermission(author, kind);
  if (toPlaza) await assertServerPermission(author, 'plaza');
  const created = await postJson(send, `/communities/${communityId}/${KIND_PATHS[kind]}`, body);
  if (toPlaza) await submitToPlaza(send, communityId, kind, created);
  return PUBLISHED[kind][toPlaza ? 1 : 0];
}
