import { recordOf } from '../../../../core/json';
import { refusal } from '../../../../core/messages/inputErrors';
import { is } from '../../../../core/shape';
import { verifyVodResponse } from '../../../uploads/verifyVodResponse';
import type { PlanFile } from '../batch/videoBatchPlan';
import type { VideoContext } from '../videoRequests';
import { vodCredentials } from '../vodPutAuthorization';

/** The permission to send one item's file. A later one must name the same video as the first. */
export function readItemGrant(
  reply: unknown,
  context: VideoContext,
  { file, assetId, videoId }: { file: PlanFile; assetId: string; videoId?: string },
) {
  const upload = verifyVodResponse(reply, context, file.lessonId, videoId);
  is.record({
    libraryAssetId: is.equal(assetId),
    upload: is.record({
      fileName: is.equal(file.fileName.trim()),
      mimeType: is.equal(file.mimeType),
      fileSize: is.equal(file.byteSize),
    }),
  }).require(reply, refusal('上传授权与原素材不一致，未发送文件'));
  return {
    videoId: upload.videoId,
    status: upload.status,
    credentials: vodCredentials.read(recordOf(reply).credentials),
  };
}
