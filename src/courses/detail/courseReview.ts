import { androidDateTime } from '../../core/dateTime';
import { isSafeInteger, recordOf } from '../../core/json';
import { isFilledText } from '../../core/text';

export interface CourseReview {
  id: string;
  nickname: string;
  /** 1 to 5. */
  rating: number;
  body: string;
  /** Ready to be shown. */
  time: string;
}

/** Null for a review that can't be shown; the others still are. */
export function readCourseReview(value: unknown): CourseReview | null {
  const { id, nickname, rating, body, createdAt } = recordOf(value);
  if (!isFilledText(id) || !isFilledText(nickname) || typeof body !== 'string') return null;
  return isSafeInteger(rating, 1, 5)
    ? { id, nickname, rating, body, time: androidDateTime(createdAt) }
    : null;
}
