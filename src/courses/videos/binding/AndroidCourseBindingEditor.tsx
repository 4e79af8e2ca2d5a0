import { memo, useRef, useState } from 'react';
import { View } from 'react-native';

import { useLatest } from '../../../navigation/useLatest';
import { InnerList } from '../../../ui/virtualList/InnerList';
import { Button, Notice } from '../../../ui/widgets';
import type { ManagedCourse } from '../../authoring/managedCourse';
import type { BindingEditorProps } from '../../authoring/screen/bindingLease';
import { AndroidCourseVideoLibrary } from '../library/AndroidCourseVideoLibrary';
import { androidCourseVideoBindingEnabled } from '../videoFlags';
import { unpublishedVideoLessons } from '../videoLessons';
import { VideoPage, VideoTitle } from '../VideoPage';
import {
  AndroidCourseBindingSessionContext,
  type CourseBindingSession,
} from './useAndroidCourseBindingSession';

/** Replaces the video of a saved lesson with one from the library. */
export function AndroidCourseBindingEditor({ baseline, disabled, begin }: BindingEditorProps) {
  const [session, setSession] = useState<CourseBindingSession | null>(null);
  // A second press can come before the page is drawn again.
  const held = useRef<{ busy: boolean } | null>(null);
  const onChoose = useLatest(open);
  if (!androidCourseVideoBindingEnabled) return null;

  function open(lessonId: string): void {
    const lease = !disabled && !held.current && begin(lessonId);
    if (!lease) return;
    const own = { busy: false };
    held.current = own;
    setSession({
      ...lease,
      setBusy: (busy) => void (own.busy = busy),
      async finish() {
        if (held.current !== own) return;
        held.current = null;
        setSession(null);
        await lease.finish();
      },
    });
  }

  function leave(): void {
    if (!held.current?.busy) void session?.finish();
  }

  return (
    <View>
      <VideoTitle>从素材库更换已保存视频</VideoTitle>
      {disabled && <Notice>请先保存当前修改并完成课件处理，再更换视频。</Notice>}
      <LessonButtons baseline={baseline} disabled={disabled || session !== null} onChoose={onChoose} />
      {session && (
        <VideoPage title="更换课时视频" onBack={leave}>
          <Notice>只更换已保存的当前课时视频。返回时会重新读取课程，不会使用旧草稿覆盖关联。</Notice>
          <AndroidCourseBindingSessionContext value={session}>
            <AndroidCourseVideoLibrary context={session.context} />
          </AndroidCourseBindingSessionContext>
        </VideoPage>
      )}
    </View>
  );
}

interface LessonButtonsProps {
  baseline: ManagedCourse;
  disabled: boolean;
  onChoose: { readonly current: (lessonId: string) => void };
}

const LessonButtons = memo(function LessonButtons({ baseline, disabled, onChoose }: LessonButtonsProps) {
  return (
    <InnerList>
      {unpublishedVideoLessons(baseline).map(({ id, title }) => (
        <Button
          key={id}
          title={`选择素材库视频：${title}`}
          variant="light"
          disabled={disabled}
          onPress={() => onChoose.current(id)}
        />
      ))}
    </InnerList>
  );
});
