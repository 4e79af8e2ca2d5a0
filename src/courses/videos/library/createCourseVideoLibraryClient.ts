import { nativeEntityId } from '../../../core/ids';
import { isSafeInteger } from '../../../core/json';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { withPageParams } from '../../../core/paging/pages';
import type { ClientContext } from '../../../core/request/scopedRequest';
import { libraryPath, videoRequests } from '../videoRequests';
import {
  type CourseVideoAsset,
  isUsableVideo,
  readCourseVideoAsset,
  readVideoAssetPage,
  unreadableAsset,
  type VideoAssetPage,
} from './videoAsset';

export function createCourseVideoLibraryClient(
  options: ClientContext & { accountId: string; communityId: string },
) {
  nativeEntityId(options.accountId);
  const library = libraryPath(nativeEntityId(options.communityId));
  const { get } = videoRequests(options, { gone: '账号或素材库页面已变化，请重新打开' });

  return {
    async page(page: number, pageSize: number, signal: AbortSignal): Promise<VideoAssetPage> {
      if (!isSafeInteger(page, 1, 100_000) || !isSafeInteger(pageSize, 1, 100)) throw unreadableAsset();
      return readVideoAssetPage(await get(withPageParams(library, page, pageSize), signal), page, pageSize);
    },

    /** The video as it is now, if it's still the one that was listed and a lesson can take it. */
    async verify(asset: CourseVideoAsset, signal: AbortSignal): Promise<CourseVideoAsset> {
      const { id, revision } = readCourseVideoAsset(asset);
      const fresh = readCourseVideoAsset(await get(`${library}/${id}`, signal));
      if (fresh.id !== id || fresh.revision !== revision) {
        throw new NonpaymentInputError('素材信息已更新，请刷新列表后重新选择');
      }
      if (!isUsableVideo(fresh)) throw new NonpaymentInputError('素材尚未就绪，不能选择；请稍后刷新');
      return fresh;
    },
  };
}
