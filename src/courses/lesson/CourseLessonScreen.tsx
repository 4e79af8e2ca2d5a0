import { useContext, useEffect, useState } from 'react';

import { apiRequest } from '../../core/api';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import type { Navigate } from '../../navigation/routes';
import { Button, Notice, Screen } from '../../ui/widgets';
import { CatalogHeader } from '../catalogue/CatalogHeader';
import { CourseStackContext } from '../stack/courseStackContext';
import { LessonContent } from './LessonContent';
import { type LessonPlace, type OpenedLesson, readLesson } from './readLesson';

export interface CourseLessonProps extends LessonPlace {
  token: string;
  navigate: Navigate;
}

/** One lesson. Another lesson or session needs a new instance. */
export function CourseLessonScreen({ token, navigate, ...place }: CourseLessonProps) {
  const stack = useContext(CourseStackContext);
  const openCourse = () => navigate('courseDetail', place.courseId);
  const back = stack?.backToDirectory ?? openCourse;
  const unlock = () => (stack ? stack.unlockLesson(place.lessonId) : openCourse());
  const { lesson, error, retry } = useLesson(place, token);
  return (
    <Screen androidCompact stickyHeader={<CatalogHeader title="课节" backLabel="返回目录" onBack={back} />}>
      {error !== '' && (
        <>
          <Notice danger>{error}</Notice>
          <Button title="重新加载" variant="light" onPress={retry} />
        </>
      )}
      {!lesson && error === '' && <Notice>正在加载课节…</Notice>}
      {lesson && <LessonContent lesson={lesson} onUnlock={unlock} />}
      {lesson && !lesson.isLocked && <Button title="返回目录" variant="light" onPress={back} />}
    </Screen>
  );
}

function useLesson(place: LessonPlace, token: string) {
  const [attempt, setAttempt] = useState(0);
  const [result, setResult] = useState<{ lesson?: OpenedLesson; error?: string }>({});
  const { accountId, courseId, lessonId } = place;
  useEffect(() => {
    const reading = new AbortController();
    const { signal } = reading;
    const read = (path: string) => apiRequest(path, { signal, cache: 'no-store' }, token);
    const show = (next: typeof result) => {
      if (!signal.aborted) setResult(next);
    };
    readLesson({ accountId, courseId, lessonId }, read).then(
      (lesson) => show({ lesson }),
      (error: unknown) => show({ error: mobileErrorMessage(error, '课节加载失败') }),
    );
    return () => reading.abort();
  }, [accountId, courseId, lessonId, token, attempt]);
  const { lesson, error = '' } = result;
  const retry = () => {
    setResult({});
    setAttempt(attempt + 1);
  };
  return { lesson, error, retry };
}
