import { useEffect, useRef } from 'react';
import { Text, View } from 'react-native';

import { useController } from '../../../core/useController';
import { paletteStyles } from '../../../ui/appearance/paletteStyles';
import { socialTypography } from '../../../ui/tokens';
import { Button, Notice, Outcome } from '../../../ui/widgets';
import { AndroidCourseVideoLibrary } from '../../videos/library/AndroidCourseVideoLibrary';
import { createUploadPanel, type UploadHost, type UploadPanelState } from './createUploadPanel';
import type { CourseUploadContext } from './uploadSlot';

export interface CourseUploaderState {
  loaded: boolean;
  busy: boolean;
  /** The slot has a recorded upload. */
  hasPending: boolean;
  /** The server has turned its file down for good. */
  isRejected: boolean;
  reference: string | null;
}

interface UploaderProps extends UploadHost {
  context: CourseUploadContext;
  onStateChange?: (state: CourseUploaderState) => void;
}

const KINDS = {
  cover: { label: '封面', limit: '课程封面 · 10MB以内' },
  video: { label: '视频', limit: '私有音视频 · 2GB以内' },
  audio: { label: '音频', limit: '私有音视频 · 2GB以内' },
  file: { label: '文件', limit: '私有文件 · 200MB以内' },
} as const;

/** Uploads one file of a course and hands its reference to the host, which saves the course. */
export function AndroidCourseAssetUploader(props: UploaderProps) {
  const { context, disabled = false, associationCourseId } = props;
  const { accountId, token, communityId, courseId, lessonId, kind, initialCover = false } = context;
  const styles = useStyles();
  const host = useRef(props);
  host.current = props;
  const [state, panel] = useController(
    () => createUploadPanel(context, () => host.current),
    [accountId, token, communityId, courseId, lessonId, kind],
  );
  const { loaded, record, busy, message, progress, stage, reference } = state;
  const hasPending = record !== null;
  const isRejected = hasPending && stage === 'rejected';
  useEffect(
    () => host.current.onStateChange?.({ loaded, busy, hasPending, isRejected, reference }),
    [loaded, busy, hasPending, isRejected, reference],
  );

  const hasCourse = !initialCover || Boolean(associationCourseId);
  const action = (title: string, act: () => Promise<void>, isAllowed = true) => (
    <Button
      title={title}
      variant="light"
      disabled={disabled || busy || !isAllowed}
      onPress={() => void act()}
    />
  );
  return (
    <View style={styles.panel}>
      <AndroidCourseVideoLibrary context={context} disabled={disabled || busy || hasPending} />
      <Text style={styles.limit}>{KINDS[kind].limit}</Text>
      {message !== '' && <Outcome inPlace>{message}</Outcome>}
      {record && <Text style={styles.file}>原任务：{record.fileName}</Text>}
      {busy && <Notice>正在处理原上传任务 · {progress}%</Notice>}
      {record
        ? action('查询原上传任务', panel.query)
        : action(`选择${KINDS[kind].label}并上传`, panel.start, loaded && !(initialCover && hasCourse))}
      {Boolean(record?.reference) &&
        hasCourse &&
        action(kind === 'cover' ? '核对封面已保存到课程' : '核对课件已保存到课程', panel.acknowledge)}
      {mayContinue(state) &&
        action(kind === 'video' ? '重新选择原视频继续上传' : '重新选择原文件继续上传', panel.resume)}
      {busy && <Button title="取消当前传输" variant="light" onPress={panel.cancel} />}
    </View>
  );
}

function mayContinue({ record, stage }: UploadPanelState): boolean {
  if (!record || record.reference) return false;
  const isOpen = stage === null || stage === 'pending' || stage === 'uploading';
  return isOpen && (record.kind === 'video' || record.version === 2);
}

const useStyles = paletteStyles((palette) => ({
  panel: { gap: 8 },
  limit: { ...socialTypography.meta, color: palette.secondaryText },
  file: { ...socialTypography.label, color: palette.text },
}));
