import { createPageWork } from '../../../core/currentness/createPageWork';
import { whilePicking } from '../../../core/currentness/whilePicking';
import { ensure } from '../../../core/ensure';
import { inspectFile } from '../../../core/inspectFile';
import type { ApiRequest } from '../../../core/request/apiClient';
import { holdsActively, requireRight } from '../../../core/session/requireRight';
import { pickCourseFile } from '../../../courses/media/pickCourseFile';
import { transferCourseFile } from '../../../courses/media/transferCourseFile';
import type { LocalFile } from '../../../publishing/attachments/attachmentFileRules';
import { createAndroidPublicPostUpload } from '../../../publishing/attachments/createAndroidPublicPostUpload';

export interface PosterContext {
  accountId: string;
  token: string;
  communityId: string;
}

/** The form that the chooser stands in. */
export interface PosterOwner {
  disabled: boolean;
  /** Gets the empty text when the poster is removed. */
  onChange: (posterUrl: string) => void;
  onBusy: (busy: boolean) => void;
}

interface PosterState {
  /** The file whose upload hasn't reached the form yet. */
  picked: LocalFile | null;
  /** The address that the form was given last. */
  uploaded: string;
}

async function inspect(file: LocalFile) {
  const found = await inspectFile(file.uri);
  ensure(found?.byteSize === file.byteSize, '图片已变化或无法读取，请重新选择');
  return { ...file, fingerprint: found.fingerprint };
}

/** What the phone's own services throw is in English and no sentence for the member. */
const sentenceOf = (error: unknown) =>
  error instanceof Error && /[\u4e00-\u9fff]/.test(error.message)
    ? error.message
    : '海报上传未完成，原海报和填写内容已保留';

/** Picks a picture, uploads it and hands its public address to the form. */
export function createPosterChooser(context: PosterContext, request: ApiRequest, owner: () => PosterOwner) {
  const { token, communityId } = context;
  const { view, state, change, isShown, run, say } = createPageWork<PosterState>(
    { picked: null, uploaded: '' },
    {
      sentenceFor: sentenceOf,
      begin: () => {},
      end({ message }) {
        uploader.cancel();
        owner().onBusy(false);
        return message;
      },
    },
  );

  const authorize = () =>
    requireRight(
      (path) => request(path, { retryCount: 0, cache: 'no-store' }, token),
      context,
      (access) => isShown() && holdsActively('activity.create', 'activity.manage')(access),
      () => new Error('当前账号不能修改活动海报，请重新核对权限'),
    );
  const uploader = createAndroidPublicPostUpload({
    communityId,
    token,
    request,
    isCurrent: isShown,
    authorize,
    inspect,
    transfer: transferCourseFile,
  });

  return {
    ...view,

    /** Goes on with the file that waits, or else lets the member pick one. */
    async choose(): Promise<void> {
      if (owner().disabled) return;
      await run(async ({ isCurrent }) => {
        change({ uploaded: '' });
        owner().onBusy(true);
        try {
          const picked = state().picked ?? (await whilePicking(() => pickCourseFile('cover')));
          if (!picked || !isCurrent()) return;
          change({ picked });
          const id = await uploader.upload(picked);
          await authorize();
          if (!isCurrent() || owner().disabled) return;
          const uploaded = uploader.publicReference(id);
          owner().onChange(uploaded);
          change({ picked: null, uploaded });
        } finally {
          if (isCurrent()) owner().onBusy(false);
        }
      });
    },

    remove(): void {
      if (state().busy || owner().disabled) return;
      owner().onChange('');
      change({ picked: null, uploaded: '' });
      say('');
    },
  };
}
