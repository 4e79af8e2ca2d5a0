import { type ReactNode, useCallback, useContext, useState } from 'react';

import { apiRequest } from '../../core/api';
import { useController } from '../../core/useController';
import type { Navigate } from '../../navigation/routes';
import { Button, Notice, Screen, SectionTitle, SelfCheckingPanel, Spoken } from '../../ui/widgets';
import { CatalogHeader } from '../catalogue/CatalogHeader';
import type { CourseRecord } from '../course';
import { CourseStackContext } from '../stack/courseStackContext';
import { CourseDirectory } from './CourseDirectory';
import { CourseIntroduction } from './CourseIntroduction';
import { CourseReviews } from './CourseReviews';
import { createCoursePage } from './createCoursePage';

export interface CourseDetailProps {
  token: string;
  accountId: string;
  courseId: string;
  navigate: Navigate;
  /** Draws how the learner gets the course. It begins anew each time the course is read, except after a free claim. */
  renderAcquisition: (course: CourseRecord, onGranted: () => Promise<void>) => ReactNode;
  /** Draws the learner's own review, which stays as it is meanwhile. */
  renderOwnReview: (onUpdated: () => void) => ReactNode;
}

/** The page of one course. Another course or session needs a new instance. */
export function CourseDetailScreen(props: CourseDetailProps) {
  const { token, courseId, navigate, renderAcquisition, renderOwnReview } = props;
  const [state, page] = useController(() => createCoursePage({ token, courseId, request: apiRequest }));
  const { course, progress, progressError, error, revision } = state;
  const unlockMessage = useContext(CourseStackContext)?.unlockMessage ?? '';
  const openLesson = useCallback(
    (lessonId: string) => navigate('courseLesson', `${courseId}|${lessonId}`),
    [navigate, courseId],
  );
  // What a learner is writing must survive that the course is read again.
  const [wasRead, setWasRead] = useState(false);
  if (course && !wasRead) setWasRead(true);

  return (
    <Screen
      androidCompact
      stickyHeader={<CatalogHeader title="课程详情" backLabel="返回" onBack={() => navigate('courses')} />}
      androidScrollKey={`course:${courseId}`}
      androidScrollReady={course !== null}
      androidScrollDataRevision={revision}
      onRefresh={() => void page.reload()}
    >
      {error !== '' && (
        <>
          <Notice danger>{error}</Notice>
          <Button title="重新加载" variant="light" onPress={() => void page.reload()} />
        </>
      )}
      {!course && error === '' && <Notice>正在加载课程目录…</Notice>}
      {course && (
        <>
          <CourseIntroduction course={course} />
          <SelfCheckingPanel>
            {/* Who has claimed a free course is told so by what was drawn for it. */}
            {renderAcquisition(course, course.priceMinor === 0 ? page.refresh : page.reload)}
          </SelfCheckingPanel>
          <Spoken>{unlockMessage !== '' && <Notice>{unlockMessage}</Notice>}</Spoken>
          <CourseDirectory
            course={course}
            progress={progress}
            progressError={progressError}
            onOpen={openLesson}
          />
        </>
      )}
      {wasRead && (
        <>
          <SectionTitle>评价课程</SectionTitle>
          <CourseReviews token={token} courseId={courseId} renderOwnReview={renderOwnReview} />
        </>
      )}
    </Screen>
  );
}
