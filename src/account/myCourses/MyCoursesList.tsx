import { useEffect } from 'react';

import type { myCoursesReturnState } from '../../courses/catalogue/courseListReturnState';
import { useRestoredCoursePages } from '../../courses/catalogue/useRestoredCoursePages';
import type { AndroidMyCoursesClient } from '../../courses/mine/createAndroidMyCoursesClient';
import { type AndroidMyCourse, androidMyCourseAction } from '../../courses/mine/myCourse';
import type { Navigate } from '../../navigation/routes';
import { useLatest } from '../../navigation/useLatest';
import { AndroidListStatus } from '../../ui/AndroidListStatus';
import { AndroidSubpageHeader } from '../../ui/pageChrome';
import { Button, Notice, Screen } from '../../ui/widgets';
import { MyCourseCard } from './MyCourseCard';

export interface MyCoursesListProps {
  client: AndroidMyCoursesClient;
  isCurrent: () => boolean;
  navigate: Navigate;
  returnState: ReturnType<typeof myCoursesReturnState>;
}

/** The list of one stay in the foreground. Its rows can be opened only while the last read was a good one. */
export function MyCoursesList({ client, isCurrent, navigate, returnState }: MyCoursesListProps) {
  const list = useRestoredCoursePages<AndroidMyCourse>({
    scopeKey: 'my-courses',
    identify: ({ id }) => id,
    loadPage: (page, pageSize, signal) => client.page(page, pageSize, signal),
    returnState,
    isCurrent,
  });
  const {
    items,
    visibleItems: courses,
    error,
    moreError,
    hasMore,
    restoring,
    loadingMore,
    canLoadMore,
  } = list;
  const loading = list.loading || (restoring && !error);
  const interactive = list.isReady && !loadingMore;

  useEffect(() => {
    if (interactive && !items.some(({ id }) => id === returnState.selectedId())) returnState.select(null);
  }, [interactive, items, returnState]);

  const openable = useLatest(interactive ? courses : []);
  function open(courseId: string): void {
    const course = openable.current.find(({ id }) => id === courseId);
    if (!course || !isCurrent()) return;
    const step = androidMyCourseAction(course);
    returnState.select(courseId);
    navigate(step.screen, step.id);
  }
  const goTo = (screen: 'account' | 'courses') => () => {
    if (isCurrent()) navigate(screen);
  };

  return (
    <Screen
      virtualized
      androidCompact
      androidScrollKey="my-courses-list"
      androidScrollReady={list.isReady}
      androidScrollScopeCurrent={() => isCurrent() && list.isAccepted}
      androidScrollDataRevision={list.revision}
      refreshing={loading}
      onRefresh={list.refresh}
      loadingMore={loadingMore}
      onEndReached={hasMore && !error && !restoring ? list.loadMore : undefined}
    >
      <AndroidSubpageHeader title="我的课程" backLabel="返回我的" onBack={goTo('account')} />
      <AndroidListStatus
        name="我的课程"
        unit="门"
        emptyMessage="暂时没有已获得的课程"
        count={courses.length}
        total={list.total}
        loading={loading}
        error={error}
        onRetry={list.retry}
      />
      {error !== '' && courses.length > 0 && <Notice>保留学习记录供查看，重新核对权益后才能继续。</Notice>}
      {courses.map((course) => (
        <MyCourseCard
          key={course.id}
          course={course}
          interactive={interactive}
          selected={course.id === returnState.selectedId()}
          onPress={() => open(course.id)}
        />
      ))}
      {moreError !== '' && <Notice danger>{moreError}</Notice>}
      {hasMore && (
        <Button
          title={error && canLoadMore ? '重试加载更多课程' : '加载更多课程'}
          variant="light"
          disabled={loadingMore || restoring || !canLoadMore}
          onPress={list.loadMore}
        />
      )}
      <Button title="发现课程" variant="light" onPress={goTo('courses')} />
    </Screen>
  );
}
