/*
 * Draws the upload panel of one slot, a course cover or a lesson file, and leaves the upload
 * itself to an uploader made by createUploader. The uploader is tied to one account, course,
 * lesson and kind, and works under a lease that depends on the focus of the route. One effect
 * opens it for each stay, and another settles its record against the course's references. What is
 * drawn about the upload comes from the uploader's view state, and the buttons call straight back
 * into it.
 */
import { useEffect } from 'react';
import { Text, View } from 'react-native';

import { useLease } from '../../../core/currentness/useLease';
import { useScoped } from '../../../core/currentness/useScoped';
import { useViewState } from '../../../core/useController';
import { useLatest } from '../../../navigation/useLatest';
import { useIOSRouteFocus } from '../../../ui/ios/routeContext';
import { Button, Notice } from '../../../ui/widgets';
import { courseAssetIdentityEnabled } from '../../uploads/courseAssetIdentity';
import { courseFileGuidance } from '../../uploads/inspectCourseFile';
import { useTextStyles } from '../../useTextStyles';
import { IOSCourseCoverPreview } from '../editor/IOSCourseCoverPreview';
import { canSendAgain } from './upload/courseUploadTask';
import { createUploader, type UploadHost } from './upload/createUploader';
import { isOwned, type UploadSlot } from './upload/uploadRecord';
import type { UploaderStatus } from './upload/uploadRun';

/**
 * The same props object serves twice: the slot fields say what is uploaded, and the uploader reads
 * the host fields from the latest props.
 */
interface UploaderProps extends UploadSlot, UploadHost {
  /** The slot's reference in the saved course, where `contentUrl` is that of a form which may not be saved. */
  savedUrl?: string | null;
  /** What the author has taken out of that form again. */
  discardedUrl?: string | null;
}

/**
 * Typed as a Record over UploaderStatus, so a status added there doesn't compile until it has a
 * line here.
 */
const STATUS_LINES: Record<UploaderStatus, string> = {
  unknown: '上传状态待核对，请查询原任务',
  preparing: '正在准备原上传任务',
  uploading: '正在传输文件',
  processing: '文件传输不代表可用，仍在扫描或转码',
  ready: '处理已完成，等待保存课件关联',
  failed: '原文件处理未通过，尚未关联课件',
};

const CHOOSE_TITLES = {
  cover: '选择课程封面',
  video: '选择视频并上传',
  audio: '选择音频并上传',
  file: '选择文件并上传',
};

/** Uploads the cover of a saved course, or the file of one of its lessons. */
export function IOSCourseAssetUploader(props: UploaderProps) {
  // The default applies to undefined alone. A savedUrl of null stays null and reaches settle as
  // such.
  const { context, lessonId, kind, contentUrl, savedUrl = contentUrl, discardedUrl } = props;
  const { token, accountId, communityId, courseId } = context;
  const host = useLatest(props);
  const { focused } = useIOSRouteFocus();
  const { footnote } = useTextStyles();
  // The keys are plain values rather than the context object, whose identity may change between
  // renders while its contents stay the same. The host goes in as a getter because the uploader
  // outlives the render that made it.
  const uploader = useScoped([token, accountId, communityId, courseId, lessonId, kind], () =>
    createUploader({ context, lessonId, kind }, () => host.current),
  );
  const stay = useLease([uploader], { active: focused, onLeave: uploader.interrupt });
  const { record, loaded, busy, message, progress, status, pickedCover, preselected } =
    useViewState(uploader);
  // What open returns becomes the cleanup of the effect, so it runs when the uploader or the stay
  // is replaced.
  useEffect(() => uploader.open(stay.isCurrent), [uploader, stay]);
  // Neither record nor loaded is passed on. They are listed so that settle runs again once the
  // stored record has been read or has changed. The void keeps the promise from being returned to
  // React as a cleanup.
  useEffect(
    () => void uploader.settle(savedUrl, discardedUrl),
    [uploader, savedUrl, discardedUrl, record, loaded],
  );

  // Leaves props.disabled out on purpose of its use below: reading the record again is possible in
  // a locked form, while canStart is not true there.
  const isIdle = stay.active && !busy;
  const canStart = isIdle && !props.disabled;
  // Buttons follow canStart unless told otherwise. Aborting passes true, since busy makes canStart
  // false exactly when that button is shown.
  const button = (title: string, action: () => unknown, enabled = canStart) => (
    <Button title={title} variant="light" disabled={!enabled} onPress={() => void action()} />
  );

  return (
    <View style={stack}>
      {kind === 'cover' && (
        <IOSCourseCoverPreview
          scopeKey={`${accountId}:${courseId}`}
          url={record?.readyUrl ?? contentUrl}
          localUri={pickedCover ?? preselected?.uri}
        />
      )}
      <Text style={footnote}>
        {kind === 'cover'
          ? '上传课程封面（10 MiB 内）'
          : '课件仅供获授权的学员使用；上传后还需处理完成才能学习'}
      </Text>
      <Text style={footnote}>{courseFileGuidance[kind]}</Text>
      {message !== '' && <Notice>{message}</Notice>}
      {!loaded && button('重新读取上传记录', uploader.reload, isIdle)}
      {record && (
        <Text style={footnote}>{`${record.fileName} · ${Math.ceil(record.byteSize / 1024)} KiB`}</Text>
      )}
      {(record || busy) && (
        <Text aria-live="polite" style={footnote}>
          {STATUS_LINES[status] + (status === 'uploading' ? ` · ${progress}%` : '')}
        </Text>
      )}
      {busy && <Notice>{`正在处理上传任务 · ${progress}%`}</Notice>}
      {record ? (
        <>
          {button('查询原课件上传任务', uploader.query)}
          {record.recoveryApi !== undefined &&
            isOwned(record) &&
            courseAssetIdentityEnabled() &&
            button('只读核对原素材身份', uploader.queryIdentity)}
          {canSendAgain(record) && button('重选原视频继续传输', uploader.chooseAgain)}
          {kind === 'video' && (
            <Text style={footnote}>
              中断后可查询原任务；重新传输须选择指纹一致的原文件，复用原上传任务，当前不支持分片断点续传。
            </Text>
          )}
        </>
      ) : (
        <>
          {preselected && <Notice>{`${preselected.fileName} · 来自本次课程创建的预选封面，尚未上传`}</Notice>}
          {preselected && button('上传预选封面', uploader.choosePreselected, canStart && loaded)}
          {button(CHOOSE_TITLES[kind], uploader.choose, canStart && loaded)}
        </>
      )}
      {busy && button('中止本次传输', uploader.abort, true)}
    </View>
  );
}

const stack = { gap: 8, marginVertical: 8 };
