import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { apiRequest } from '../../core/api';
import { validateAndroidListPage } from '../../core/paging/listReply';
import { withPageParams } from '../../core/paging/pages';
import { usePagedList } from '../../core/paging/usePagedList';
import { MemberRemark } from '../../social/people/MemberRemark';
import { AndroidListStatus } from '../../ui/AndroidListStatus';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTypography } from '../../ui/tokens';
import { Button, Notice, SelfCheckingPanel } from '../../ui/widgets';
import { type CourseReview, readCourseReview } from './courseReview';

export interface CourseReviewsProps {
  token: string;
  courseId: string;
  renderOwnReview: (onUpdated: () => void) => ReactNode;
}

/** What learners say about a course, with the member's own word before it. */
export function CourseReviews({ token, courseId, renderOwnReview }: CourseReviewsProps) {
  const list = usePagedList<{ id: string }>({
    scopeKey: courseId,
    identify: ({ id }) => id,
    replaceOnRefresh: 'atReply',
    loadPage: async (page, pageSize, signal) => {
      const path = withPageParams(`/courses/${courseId}/reviews`, page, pageSize);
      return validateAndroidListPage(await apiRequest(path, { signal }, token), page);
    },
  });
  const reviews = list.visibleItems.map(readCourseReview).filter((review) => review !== null);
  const styles = useStyles();
  return (
    <>
      <AndroidListStatus
        {...list}
        error={list.refreshError}
        count={reviews.length}
        name="课程评价"
        unit="条"
        emptyMessage="还没有课程评价"
        onRetry={list.retry}
      />
      <View style={styles.ownReview}>
        <SelfCheckingPanel>{renderOwnReview(list.refresh)}</SelfCheckingPanel>
      </View>
      {reviews.map((review) => (
        <ReviewCard key={review.id} review={review} />
      ))}
      {list.moreError !== '' && <Notice danger>{list.moreError}</Notice>}
      {list.hasMore && (
        <Button title="更多评价" variant="light" disabled={list.loadingMore} onPress={list.loadMore} />
      )}
    </>
  );
}

function ReviewCard({ review: { nickname, rating, body, time } }: { review: CourseReview }) {
  const styles = useStyles();
  const mark = (
    <Text role="img" aria-label={`${rating} 分`} style={styles.rating}>
      {'★'.repeat(rating) + '☆'.repeat(5 - rating)}
    </Text>
  );
  return <MemberRemark nickname={nickname} mark={mark} body={body} time={time} />;
}

const useStyles = paletteStyles((palette) => ({
  ownReview: { marginTop: 12 },
  rating: { ...socialTypography.counter, letterSpacing: 1, color: palette.accent },
}));
