import { apiRequest } from '../../core/api';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { MAX_ATTACHMENTS } from '../../social/paid/paidAttachments';
import { pickPrivatePostFile } from '../attachments/pickPrivatePostFile';
import type { PublishAsset } from '../drafts/localPublishDraft';
import type { PublishForm } from '../form/usePublishForm';
import type { PostCreateDraft } from './postCreateRecord';
import { pickPostImages, withAssets } from './postFiles';
import { sendPost } from './sendPost';

async function addFiles(form: PublishForm, failure: string, pick: () => Promise<PublishAsset[]>) {
  try {
    const picked = await pick();
    if (form.isCurrent()) form.change(({ assets }) => ({ assets: withAssets(assets, picked) }));
  } catch (error) {
    if (form.isCurrent()) form.say(mobileErrorMessage(error, failure));
  }
}

export const pickImages = (form: PublishForm): Promise<void> =>
  addFiles(form, '图片选择失败，请重试', () =>
    pickPostImages(MAX_ATTACHMENTS - form.fields.assets.length, form.isCurrent),
  );

export const pickAttachment = (form: PublishForm): Promise<void> =>
  addFiles(form, '附件选择失败，请重试', async () => {
    const file = await pickPrivatePostFile();
    if (!file) return [];
    const { uri, fileName, mimeType, byteSize } = file;
    return [{ uri, fileName, mimeType, byteSize }];
  });

/** The draft goes first, since it's only cleared while the form still equals it. */
async function putAway({ local, isCurrent, resetEditor }: PublishForm): Promise<void> {
  await local.clear();
  if (isCurrent()) resetEditor();
}

export async function publishPost(form: PublishForm, status: PostCreateDraft['status']): Promise<void> {
  const { communityId, token, fields, paid, postGuard } = form;
  if (postGuard.blocked) return;
  await form.run('发布未完成，输入及本机附件已保留', async () => {
    await sendPost(
      { ...fields, status },
      {
        communityId,
        token,
        request: apiRequest,
        assertServerPermission: form.assertServerPermission,
        preparePaidPart: async () =>
          paid.draft.enabled ? paid.prepare(await form.onRefreshAccess(communityId)) : undefined,
        publicFiles: form.publicFiles,
        privateFiles: paid.uploads,
        guard: postGuard,
      },
    );
    await putAway(form);
    return fields.submitToPlaza
      ? '图文已发布到当前社群，并已进入平台广场待审核队列'
      : '图文已发布到当前社群，无需平台审核';
  });
}

export async function reviewPreviousPost(form: PublishForm): Promise<void> {
  if (!form.postGuard.pending?.postId) return;
  await form.run('原内容读取失败', async () => {
    await form.postGuard.finish(form.paid.uploads.acknowledge);
    await putAway(form);
    return '已确认此前创建的内容，无需重复发布。广场状态可在我的内容中查看。';
  });
}
