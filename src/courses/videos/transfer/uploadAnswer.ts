import { nativeEntityId } from '../../../core/ids';
import { recordOf } from '../../../core/json';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { is } from '../../../core/shape';
import { textOf } from '../../../core/text';
import { isVideoId } from '../../media/mediaNames';
import { VOD_STATUSES } from '../../media/upload/lessonVodUpload';
import { type BatchTransferRecord, type TransferItem, unverifiableTransfer } from './transferRecord';

type Known = Pick<BatchTransferRecord, 'videoId' | 'uploadId'>;

function readUpload(reply: unknown, item: TransferItem, known: Known) {
  const { id, videoId, status } = is
    .record({
      libraryAssetId: is.equal(item.assetId),
      upload: is.record({
        id: is.readBy(textOf).where((found) => found === (known.uploadId ?? found)),
        courseId: is.equal(item.courseId),
        lessonId: is.equal(item.lessonId),
        provider: is.equal('aliyun'),
        videoId: is.either(isVideoId).where((found) => found === (known.videoId ?? found)),
        fileName: is.equal(item.fileName),
        mimeType: is.equal(item.mimeType),
        fileSize: is.equal(item.byteSize),
        status: is.oneOf(VOD_STATUSES),
        providerStatus: is.readBy(textOf).where((text) => text !== 'DevelopmentMockUpload'),
      }),
    })
    .require(reply, refusal('视频上传回执与原批次不匹配')).upload;
  return { uploadId: nativeEntityId(id), videoId, status };
}

export function readQueriedUpload(reply: unknown, item: TransferItem, known: Known) {
  const upload = readUpload(reply, item, known);
  if (recordOf(reply).credentials !== null) throw new NonpaymentInputError('查询结果不应包含上传凭据');
  return upload;
}

const credentialsShape = is.record({
  uploadAddress: is.string,
  uploadAuth: is.string,
  expiresAt: is.readBy(textOf),
});

/** What the credentials hold is checked when a PUT is signed with them. */
export function readOpenedUpload(reply: unknown, item: TransferItem, known: Known) {
  const upload = readUpload(reply, item, known);
  const { credentials } = recordOf(reply);
  return {
    ...upload,
    credentials: credentials ? credentialsShape.require(credentials, unverifiableTransfer) : null,
  };
}

export type OpenedUpload = ReturnType<typeof readOpenedUpload>;
