import { useContext } from 'react';

import { apiRequest } from '../../core/api';
import { useReading } from '../../core/useReading';
import type { Navigate } from '../../navigation/routes';
import { Button, Notice, Screen } from '../../ui/widgets';
import { CatalogHeader } from '../catalogue/CatalogHeader';
import { CourseStackContext } from '../stack/courseStackContext';
import { type LessonPlace, findLesson } from './findLesson';
import { LessonContent } from './LessonContent';

export interface CourseLessonProps extends LessonPlace {
  token: string;
  navigate: Navigate;
}

/** One lesson. Another lesson or session needs a new instance. */
export function CourseLessonScreen(props: CourseLessonProps) {
  const { token, navigate, accountId, courseId, lessonId } = props;
  const stack = useContext(CourseStackContext);
  const openCourse = () => navigate('courseDetail', courseId);
  const back = stack?.backToDirectory ?? openCourse;
  const unlock = () => (stack ? stack.unlockLesson(lessonId) : openCourse());
  const read = (signal: AbortSignal) => {
    const get = (path: string) => apiRequest(path, { signal, cache: 'no-store' }, token);
    return findLesson({ accountId, courseId, lessonId }, get);
  };
  const scope = [accountId, token, courseId, lessonId];
  const { value: lesson, loading, error, reload } = useReading(scope, { read, failure: '课节加载失败' });
  return (
    <Screen androidCompact stickyHeader={<CatalogHeader title="课节" backLabel="返回目录" onBack={back} />}>
      {error !== '' && (
        <>
          <Notice danger>{error}</Notice>
          <Button title="重新加载" variant="light" onPress={reload} />
        </>
      )}
      {loading && <Notice>正在加载课节…</Notice>}
      {lesson && <LessonContent lesson={lesson} onUnlock={unlock} />}
      {lesson && !lesson.isLocked && <Button title="返回目录" variant="light" onPress={back} />}
    </Screen>
  );
}
