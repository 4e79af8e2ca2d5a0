import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { apiRequest } from '../../core/api';
import { withPageParams } from '../../core/paging/pages';
import { usePagedList } from '../../core/paging/usePagedList';
import { InitialAvatar } from '../../social/people/InitialAvatar';
import { AndroidListStatus } from '../../ui/AndroidListStatus';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTokens, socialTypography } from '../../ui/tokens';
import { Button } from '../../ui/widgets';
import { validateAndroidListPage } from '../catalogue/listPage';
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
    loadPage: async (page, pageSize, signal) => {
      const path = withPageParams(`/courses/${courseId}/reviews`, page, pageSize);
      return validateAndroidListPage(await apiRequest(path, { signal }, token), page);
    },
  });
  const reviews = list.visibleItems.map(readCourseReview).filter((review) => review !== null);
  return (
    <>
      <AndroidListStatus
        {...list}
        count={reviews.length}
        name="课程评价"
        unit="条"
        emptyMessage="还没有课程评价"
        onRetry={list.retry}
      />
      {renderOwnReview(list.refresh)}
      {reviews.map((review) => (
        <ReviewCard key={review.id} review={review} />
      ))}
      {list.hasMore && (
        <Button title="更多评价" variant="light" disabled={list.loadingMore} onPress={list.loadMore} />
      )}
    </>
  );
}

function ReviewCard({ review: { nickname, rating, body, time } }: { review: CourseReview }) {
  const styles = useStyles();
  return (
    <View style={styles.card}>
      <InitialAvatar name={nickname} size={socialTokens.avatar.compact} />
      <View style={styles.content}>
        <View style={styles.head}>
          <Text numberOfLines={1} style={styles.nickname}>
            {nickname}
          </Text>
          <Text role="img" aria-label={`${rating} 分`} style={styles.rating}>
            {'★'.repeat(rating) + '☆'.repeat(5 - rating)}
          </Text>
        </View>
        {body !== '' && <Text style={styles.body}>{body}</Text>}
        <Text style={styles.time}>{time}</Text>
      </View>
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  card: {
    flexDirection: 'row',
    gap: 10,
    paddingVertical: 14,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: palette.separator,
  },
  content: { flex: 1, gap: 4 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  nickname: { ...socialTypography.label, flex: 1, color: palette.secondaryText },
  rating: { ...socialTypography.counter, letterSpacing: 1, color: palette.accent },
  body: { ...socialTypography.feedBody, color: palette.text },
  time: { ...socialTypography.counter, color: palette.secondaryText },
}));
