import { Fragment, useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { useLease } from '../../../core/currentness/useLease';
import { refusalOr } from '../../../core/messages/refusalOr';
import { fieldsOf } from '../../../core/request/apiError';
import { useReading } from '../../../core/useReading';
import { Button, Card, Notice, useReducedMotionPreference } from '../../../ui/widgets';
import { AndroidVideoBatchRecovery } from '../batch/AndroidVideoBatchRecovery';
import { VIDEO_STATUS_LABELS, videoName } from '../library/videoAsset';
import { androidVideoBatchRegistrationEnabled } from '../videoFlags';
import { VideoDetail, VideoPage, VideoTitle } from '../VideoPage';
import { type CourseVideoScope, phoneRequests } from '../videoRequests';
import { createCourseVideoTaskClient } from './createCourseVideoTaskClient';
import {
  type CourseVideoBatch,
  type CourseVideoBatchItem,
  PUBLISH_MODE_LABELS,
  videoBatchPublicationLabel,
} from './videoBatch';

const failure = (error: unknown) =>
  fieldsOf(error).status === 403
    ? '已无权读取课程视频任务，请联系社群主或管理员'
    : refusalOr(error, '视频任务暂时无法读取，请重试');

export function TaskCenterPage({ scope, onClose }: { scope: CourseVideoScope; onClose: () => void }) {
  const { isCurrent } = useLease([]);
  const { value, loading, error, reload } = useReading([isCurrent], {
    read: (signal) => createCourseVideoTaskClient({ ...scope, ...phoneRequests(isCurrent) }).list(signal),
    failure,
  });
  // The open batch is held as an object, so a reload, which brings new objects, closes it.
  const [expanded, setExpanded] = useState<CourseVideoBatch | null>(null);

  return (
    <VideoPage
      title="视频任务中心"
      animationType={useReducedMotionPreference() ? 'none' : 'slide'}
      onBack={onClose}
      virtualized
      refreshing={loading}
      onRefresh={reload}
    >
      <Notice>最近20批视频任务</Notice>
      <VideoDetail>视频处理和课程发布进度分别显示，视频处理完成不代表课时已经发布。</VideoDetail>
      {error !== '' && <Button title="重试读取视频任务" variant="light" onPress={reload} />}
      <AndroidVideoBatchRecovery
        context={scope}
        enabled={androidVideoBatchRegistrationEnabled}
        isCurrent={isCurrent}
      />
      {error !== '' && <Notice danger>{error}</Notice>}
      {value && <VideoDetail>近期任务 {value.items.length} 批</VideoDetail>}
      {value?.items.length === 0 && <Notice>暂未找到最近任务</Notice>}
      {value?.items.map((batch, index) => (
        <Fragment key={batch.id}>
          <Card>
            <VideoTitle>批次 {index + 1}</VideoTitle>
            <VideoDetail>{videoBatchPublicationLabel(batch)}</VideoDetail>
            <VideoDetail>发布方式：{PUBLISH_MODE_LABELS[batch.publishMode]}</VideoDetail>
            <VideoDetail>
              视频就绪 {batch.items.filter(({ asset }) => asset.status === 'ready').length}/
              {batch.items.length}
            </VideoDetail>
            <Button
              title={`${batch === expanded ? '收起' : '展开'}批次 ${index + 1}`}
              variant="light"
              onPress={() => setExpanded(batch === expanded ? null : batch)}
            />
            {batch === expanded && batch.items.length === 0 && (
              <VideoDetail>此批次没有可显示的视频条目</VideoDetail>
            )}
          </Card>
          {batch === expanded && batch.items.map((item) => <ItemLine key={item.id} item={item} />)}
        </Fragment>
      ))}
    </VideoPage>
  );
}

function ItemLine({ item: { asset, lessonId } }: { item: CourseVideoBatchItem }) {
  const hasEnded = asset.status === 'ready' || asset.status === 'failed';
  const processing = hasEnded ? VIDEO_STATUS_LABELS[asset.status] : '未就绪';
  return (
    <View style={styles.item}>
      <VideoTitle>{videoName(asset)}</VideoTitle>
      <VideoDetail>
        视频处理：{processing} · {lessonId ? '有关联课时记录' : '没有关联课时记录'}
      </VideoDetail>
    </View>
  );
}

const styles = StyleSheet.create({ item: { paddingHorizontal: 16, paddingBottom: 8 } });
