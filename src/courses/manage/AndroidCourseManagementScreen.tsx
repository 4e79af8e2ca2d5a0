import { useState } from 'react';

import { isUuidText } from '../../core/ids';
import { OpaqueRenderScope } from '../../navigation/useOpaqueRenderKey';
import { Button, Header, Notice, Outcome, Screen } from '../../ui/widgets';
import { AndroidCourseAuthorScreen } from '../authoring/screen/AndroidCourseAuthorScreen';
import { CourseCreationView } from './CourseCreationView';
import { ManagedCourseList } from './ManagedCourseList';
import { type CourseManager, useCourseManagement } from './useCourseManagement';

export interface CourseManagementProps extends CourseManager {
  contextVersion: string;
  onOpenCourse?: (courseId: string) => void;
  /** Courses open inside this screen, whatever `onOpenCourse` would do. */
  inlineAuthor?: boolean;
}

const BACK_TITLES = { list: '返回社群管理', edit: '返回课程列表', preview: '返回编辑' } as const;

export function AndroidCourseManagementScreen(props: CourseManagementProps) {
  const { accountId, token, communityId, contextVersion, navigate } = props;
  if (!isUuidText(accountId) || !isUuidText(communityId)) {
    return (
      <Screen>
        <Notice danger>暂时无法打开课程管理，请返回重试。</Notice>
        <Button title="返回社群管理" onPress={() => navigate('management', communityId)} />
      </Screen>
    );
  }
  return (
    <OpaqueRenderScope identity={[accountId, token, communityId, contextVersion].join(':')}>
      <Workspace {...props} />
    </OpaqueRenderScope>
  );
}

function Workspace(props: CourseManagementProps) {
  const { accountId, token, communityId, onOpenCourse, inlineAuthor = false } = props;
  const [lastViewed, setLastViewed] = useState<string | null>(null);
  const [openCourseId, setOpenCourseId] = useState<string | null>(null);
  const management = useCourseManagement(props, openCourseId !== null);
  const { view, busy, message, failed, isUnreadable } = management;

  function open(courseId: string): void {
    if (busy || !management.isCurrent()) return;
    setLastViewed(courseId);
    if (onOpenCourse && !inlineAuthor) onOpenCourse(courseId);
    else setOpenCourseId(courseId);
  }

  if (openCourseId) {
    return (
      <AndroidCourseAuthorScreen
        {...{ accountId, token, communityId }}
        courseId={openCourseId}
        ownerScreen="manageCourses"
        onBack={() => {
          setOpenCourseId(null);
          management.lookAgain();
        }}
      />
    );
  }
  return (
    <Screen androidCompact androidScrollKey={`course-management:${view}`}>
      <Header
        eyebrow="COURSE MANAGEMENT"
        title={view === 'list' ? '课程管理' : '创建课程草稿'}
        action={
          <Button
            key={view}
            title={BACK_TITLES[view]}
            variant="light"
            disabled={busy}
            onPress={management.back}
          />
        }
      />
      {busy && view === 'list' && <Notice>正在读取课程列表…</Notice>}
      {message !== '' && <Outcome danger={failed}>{message}</Outcome>}
      {isUnreadable && (
        <Notice danger>原创建记录暂时无法确认，已保留。请联系管理员核对，不要重复创建。</Notice>
      )}
      {view === 'list' ? (
        <ManagedCourseList management={management} lastViewed={lastViewed} onOpen={open} />
      ) : (
        <CourseCreationView management={management} onOpen={open} />
      )}
    </Screen>
  );
}
