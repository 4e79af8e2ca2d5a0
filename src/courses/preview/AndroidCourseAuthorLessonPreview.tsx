import { View } from 'react-native';

import { textOf } from '../../core/text';
import { useController } from '../../core/useController';
import { useOpaqueRenderKey } from '../../navigation/useOpaqueRenderKey';
import { Button, Notice, SectionTitle } from '../../ui/widgets';
import { AndroidCourseCaptureBoundary } from './AndroidCourseCaptureBoundary';
import { AuthorPreviewMedia } from './AuthorPreviewMedia';
import { createAuthorPreview, type PreviewedLesson } from './createAuthorPreview';
import { usePreviewStyles } from './previewStyles';

interface PreviewProps extends PreviewedLesson {
  onClose: () => void;
}

/** One saved lesson as learners will get it. No grant is asked for before the screen is protected. */
export function AndroidCourseAuthorLessonPreview(props: PreviewProps) {
  const { accountId, token, baseline, lessonId, onClose } = props;
  const version = textOf(baseline.editVersion) || baseline.updatedAt;
  const key = useOpaqueRenderKey([accountId, token, baseline.id, lessonId, version].join(':'));
  return (
    <View key={key} style={usePreviewStyles().area}>
      <AndroidCourseCaptureBoundary onBack={onClose}>
        <AuthorPreview {...props} />
      </AndroidCourseCaptureBoundary>
    </View>
  );
}

function AuthorPreview({ accountId, token, baseline, lessonId, onClose }: PreviewProps) {
  const [{ shown, loading, message }, preview] = useController(
    () => createAuthorPreview({ accountId, token, baseline, lessonId }),
    [accountId, token, baseline, lessonId],
  );
  return (
    <View style={usePreviewStyles().stack}>
      <SectionTitle>已保存课件预览</SectionTitle>
      <Notice>只读预览，不发布、不计入学习进度。离开页面或切到后台即停止。</Notice>
      {loading && <Notice>正在读取预览授权…</Notice>}
      {message !== '' && <Notice>{message}</Notice>}
      {shown && <AuthorPreviewMedia {...shown} />}
      <Button title="重新获取预览" variant="light" disabled={loading} onPress={() => void preview.load()} />
      <Button title="返回课程预览" variant="light" onPress={onClose} />
    </View>
  );
}
