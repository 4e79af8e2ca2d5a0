import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';

import { backButton } from '../../../platform/backButton';
import { AndroidSectionHeading } from '../../../ui/pageChrome';
import { PullToRefresh } from '../../../ui/PullToRefresh';
import { Button, Field, Notice, Pager } from '../../../ui/widgets';
import type { CourseMediaContext } from '../../media/courseMediaContext';
import { formatAndroidVideoDuration } from '../../videoDuration';
import { AndroidCourseVideoBinding } from '../binding/AndroidCourseVideoBinding';
import { useAndroidCourseBindingSession } from '../binding/useAndroidCourseBindingSession';
import { androidCourseVideoBindingEnabled } from '../videoFlags';
import { VideoDetail, VideoTitle } from '../VideoPage';
import { useVideoLibrary } from './useVideoLibrary';
import { type CourseVideoAsset, VIDEO_STATUS_LABELS, videoName } from './videoAsset';

const particulars = ({ fileName, fileSize, durationSeconds, status }: CourseVideoAsset) =>
  [
    fileName,
    `${(fileSize / 1_048_576).toFixed(1)}MB`,
    formatAndroidVideoDuration(durationSeconds, status === 'ready'),
    VIDEO_STATUS_LABELS[status],
  ].join(' · ');

export function OpenLibrary({ context, onClose }: { context: CourseMediaContext; onClose: () => void }) {
  const session = useAndroidCourseBindingSession();
  const library = useVideoLibrary(context);
  const { page, setPage, loaded, selected, refreshing, verifying, error, refresh } = library;
  const [search, setSearch] = useState('');
  useEffect(
    () =>
      backButton.onPress(() => {
        onClose();
        return true;
      }),
    [onClose],
  );

  const term = search.trim().toLowerCase();
  const videos = (loaded?.items ?? []).filter(({ title, fileName }) =>
    `${title} ${fileName}`.toLowerCase().includes(term),
  );
  const busy = refreshing || verifying;
  const isCalm = !busy && error === '';
  return (
    <View>
      <AndroidSectionHeading>当前社群的视频素材库</AndroidSectionHeading>
      <Button title="关闭素材库" variant="light" onPress={onClose} />
      <Field
        placeholder="搜索当前页素材名称或文件名"
        value={search}
        maxLength={100}
        onChangeText={setSearch}
        style={styles.search}
      />
      <VideoDetail>仅搜索当前页，更多素材请翻页查看。</VideoDetail>
      {refreshing && <Notice>正在读取素材…</Notice>}
      {error !== '' && <Notice danger>{error}</Notice>}
      {error !== '' && <Button title="重新加载素材列表" variant="light" onPress={refresh} />}
      {loaded && error === '' && videos.length === 0 && (
        <Notice>{term ? '当前页没有匹配素材，可翻页继续查找' : '当前页暂无视频素材'}</Notice>
      )}
      <ScrollView
        nestedScrollEnabled
        keyboardShouldPersistTaps="handled"
        style={styles.list}
        refreshControl={<PullToRefresh refreshing={refreshing} onRefresh={refresh} enabled={!verifying} />}
      >
        {videos.map((video) => (
          <View key={video.id}>
            <VideoTitle>{videoName(video)}</VideoTitle>
            <VideoDetail>{particulars(video)}</VideoDetail>
            <Button
              title={`核对并选择：${videoName(video)}`}
              variant="light"
              disabled={!isCalm || video.status !== 'ready'}
              onPress={() => void library.select(video)}
            />
          </View>
        ))}
      </ScrollView>
      {verifying && <Notice>正在重新核对素材状态…</Notice>}
      {selected && <Notice>已核对：{videoName(selected)}。尚未绑定课时，不代表上传或课程保存完成。</Notice>}
      {selected && androidCourseVideoBindingEnabled && session?.isCurrent() && (
        <AndroidCourseVideoBinding context={context} selected={selected} enabled={isCalm} />
      )}
      <VideoDetail>第 {page} 页</VideoDetail>
      <Pager
        hasPrevious={page !== 1}
        hasNext={!!loaded?.hasMore}
        disabled={busy}
        onPrevious={() => setPage(page - 1)}
        onNext={() => setPage(page + 1)}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  search: { marginTop: 10 },
  list: { minHeight: 112, maxHeight: 360 },
});
