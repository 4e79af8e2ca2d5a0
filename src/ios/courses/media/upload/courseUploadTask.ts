/*
 * Leads one upload task from the choice of a file to the server's answer about it. `choose`
 * obtains and inspects a single file, takes the held record or makes a new one, and hands both to
 * the video road or the asset road. `query` asks about an existing record, and is also the last
 * step after a transfer. Changes to the view and the store go through the `UploadRun`, which
 * throws once the operation has ended.
 */
import { API_URL } from '../../../../core/api';
import { ensure } from '../../../../core/ensure';
import { isSameJsonText } from '../../../../core/json';
import { deviceCrypto } from '../../../../platform/deviceCrypto';
import type { DocumentPick } from '../../../../platform/ports';
import { courseAssetRecoveryEnabled } from '../../../uploads/courseAssets';
import { type FileDescription, inspectCourseFile, pickCourseFiles } from '../../../uploads/inspectCourseFile';
import { CourseFileSelectionError } from '../../../uploads/uploadErrors';
import { courseAuthorDraftStorage } from '../../editor/drafts/courseAuthorDraftStorage';
import type { CourseCoverFile } from '../../editor/drafts/courseCoverDraft';
import { fingerprintOf } from '../preparedVideoFiles';
import { queryAsset, sendAsset } from './assetRoad';
import { type IOSCourseUploadRecord, isOwned, isOwnedKind, ownerOf, type UploadSlot } from './uploadRecord';
import type { UploadRun } from './uploadRun';
import { queryVideo, sendVideo } from './videoRoad';

/** Only a video's task takes its file a second time. */
export const canSendAgain = ({ kind, fileFingerprint, readyUrl }: IOSCourseUploadRecord): boolean =>
  kind === 'video' && !!fileFingerprint && !readyUrl;

/** The cover that was chosen when this very course was created. */
export async function confirmedCoverFile({ context }: UploadSlot): Promise<CourseCoverFile | null> {
  // The draft is read by account and community, not by course, so its receipt has to name this
  // course. A missing draft, a pending one and one confirmed with a status other than 'draft' all
  // give null.
  const draft = await courseAuthorDraftStorage(context.accountId, context.communityId).read();
  const isThisCourse =
    draft?.receiptId === context.courseId && !draft.pending && draft.confirmedStatus === 'draft';
  return (isThisCourse && draft.coverFile) || null;
}

/** The offered cover, and whether the editor still has none. */
interface CoverOffer {
  cover: CourseCoverFile;
  isWanted: () => boolean;
}

async function pickOne(run: UploadRun, offer?: CoverOffer): Promise<DocumentPick> {
  if (!offer) return pickCourseFiles(run.kind);
  // The offer dates from the loading of the slot. The draft is therefore read again, and the
  // editor is asked once more whether it still lacks a cover.
  ensure(isSameJsonText(await confirmedCoverFile(run), offer.cover) && offer.isWanted(), '预选封面已变化');
  const { uri, fileName, mimeType, byteSize } = offer.cover;
  // The cover takes the form of a picker's answer, so `choose` inspects it like a freshly picked
  // file.
  return { canceled: false, files: [{ uri, name: fileName, mimeType, size: byteSize }] };
}

/**
 * The key is drawn once and identifies the task from then on; a second sending reuses the held
 * record and its key. An owned kind also gets its owner, and `recoveryApi` if recovery is enabled
 * at this moment, so a record made without it can't be recovered by key later.
 */
function newRecord(slot: UploadSlot, file: FileDescription, fileFingerprint?: string): IOSCourseUploadRecord {
  const { context, lessonId, kind } = slot;
  const { fileName, mimeType, byteSize } = file;
  return {
    version: 1,
    key: deviceCrypto.randomUuid(),
    courseId: context.courseId,
    communityId: context.communityId,
    lessonId,
    kind,
    fileName,
    mimeType,
    byteSize,
    fileFingerprint,
    ...(isOwnedKind(kind) && {
      owner: ownerOf(slot),
      recoveryApi: courseAssetRecoveryEnabled() ? API_URL : undefined,
    }),
  };
}

/** Gets one file and uploads it: as a new task, or under the `held` one, which takes only its own file. */
export async function choose(
  run: UploadRun,
  held: IOSCourseUploadRecord | null,
  offer?: CoverOffer,
): Promise<void> {
  const { kind } = run;
  const pick = await pickOne(run, offer).catch(() => {
    throw new CourseFileSelectionError(
      held ? '无法打开文件选择器，原上传任务已保留' : '无法打开文件选择器，请稍后重试；尚未开始上传',
    );
  });
  // The operation may have ended while the picker was open. Its answer is then dropped before
  // anything is inspected or created.
  run.check();
  if (pick.canceled) {
    const message = held ? '已取消选择，原上传任务保留，没有重新传输' : '已取消选择，未创建上传任务';
    return run.show({ status: 'unknown', message });
  }
  const [picked, another] = pick.files;
  if (!picked || another) throw new CourseFileSelectionError('未读取到唯一文件，请重新选择；尚未开始上传');
  const file = await inspectCourseFile(picked, kind);
  run.show(kind === 'cover' ? { pickedCover: file.uri } : {});

  // The hash is taken where something is compared with it: a video may be sent a second time, and
  // an offered cover has to match its draft. Audio, other files and a cover picked by hand keep
  // null here, and their record has no fingerprint.
  const fingerprint = kind === 'video' || offer ? await fingerprintOf(file.uri) : null;
  if (kind === 'video' && !fingerprint) throw new CourseFileSelectionError('无法核对原视频文件');
  if (offer && fingerprint !== offer.cover.fingerprint.toLowerCase()) {
    throw new CourseFileSelectionError('预选封面文件已变化，请重新选择；尚未开始上传');
  }
  // The name, type and size have to match as well as the MD5, so a renamed copy of the right video
  // is refused too.
  const isItsFile = (record: IOSCourseUploadRecord) =>
    record.fileFingerprint?.toLowerCase() === fingerprint &&
    (['fileName', 'mimeType', 'byteSize'] as const).every((name) => record[name] === file[name]);
  if (held && !isItsFile(held)) throw new CourseFileSelectionError('请重新选择未改动的原视频文件');

  const record = held ?? newRecord(run, file, fingerprint ?? undefined);
  run.show({ progress: 0 });
  // A task that the server was never asked for would close the slot for good.
  const beforeSending = held ? undefined : () => run.remember(record, true);
  const sent = await (kind === 'video' ? sendVideo : sendAsset)(run, record, file, beforeSending);
  // `sendAsset` answers null when it has already accepted a ready asset, which leaves nothing to
  // ask.
  if (sent) await query(run, sent, true);
}

/** Settles the original task by asking the server about it. It never makes a second one. */
export async function query(
  run: UploadRun,
  record: IOSCourseUploadRecord,
  wasJustSent = false,
): Promise<void> {
  const unsettled = (message: string) => run.show({ status: 'unknown', message });
  const isVideo = run.kind === 'video';
  // An owned kind without an owner is stopped before the server is asked. Covers and videos pass,
  // since their records needn't name one.
  if (!isOwned(record))
    return unsettled('原上传记录缺少可核对的账号或服务来源，请保留记录核查；不会重新上传');
  // The id is `videoId` for a video and `assetId` for the rest. Without it, a stored URL has
  // nothing to be checked against.
  if (record.readyUrl && !(isVideo ? record.videoId : record.assetId)) {
    return unsettled('原上传记录缺少课件编号，无法核对，请先在媒体管理中检查；不会重新上传');
  }
  run.show({ status: 'processing' });
  return isVideo ? queryVideo(run, record, wasJustSent) : queryAsset(run, record);
}
