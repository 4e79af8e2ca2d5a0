import { Text } from 'react-native';

import { addsNothing } from '../../core/edits';
import { isFilledText } from '../../core/text';
import { useController } from '../../core/useController';
import { useAndroidPendingChanges } from '../../navigation/useAndroidPendingChanges';
import { useLatest } from '../../navigation/useLatest';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTypography } from '../../ui/tokens';
import { Button, Card, Field, Notice, Outcome } from '../../ui/widgets';
import type { CourseOwnReviewClient, CourseReviewState } from './createCourseOwnReviewClient';
import { createReviewPanel, isDirty } from './createReviewPanel';
import { type CourseOwnReview, courseOwnReviewLabel, MAX_REVIEW_LENGTH } from './ownReview';

export interface CourseReviewPanelProps {
  client: CourseOwnReviewClient;
  /** Called once the server holds the review that was submitted. */
  onUpdated?: () => void | Promise<void>;
}

const NOTICES = {
  unavailable: '评价状态核对暂未开放，可先在本机保存草稿；不会自动提交。',
  unconfirmed: '暂时无法核对评价状态，草稿仍保留在本机，请稍后重试。',
  empty: '当前未查到已提交的个人评价。',
  pending: '提交结果尚未确认，草稿已保留。请查询原评价，不要重复提交。',
  conflict: '查到的评价与本机内容不同，请先核对，暂不重复提交。',
};

const isUnsettled = (review: CourseReviewState | null) =>
  review?.kind === 'pending' || review?.kind === 'conflict';

export function AndroidCourseReviewPanel({ client, onUpdated }: CourseReviewPanelProps) {
  const updated = useLatest(onUpdated);
  const [state, panel] = useController(() => createReviewPanel(client, () => updated.current?.()), [client]);
  const { review, input, saved, busy, information, error } = state;
  const keep = () => addsNothing(input, saved) || panel.save();
  useAndroidPendingChanges('courseDetail', isDirty(state), panel.discard, busy, keep);
  const styles = useStyles();
  return (
    <Card>
      {information !== '' && <Outcome>{information}</Outcome>}
      {error !== '' && <Outcome danger>{error}</Outcome>}
      {busy && <Text style={styles.small}>正在核对我的评价…</Text>}
      {review && <Standing review={review} />}
      {review?.receipt && <Receipt receipt={review.receipt} typed={input.body} />}
      {!isUnsettled(review) && !review?.receipt && (
        <>
          <Text style={styles.small}>评分（1至5分）</Text>
          <Field
            aria-label="我的课程评分"
            keyboardType="number-pad"
            maxLength={2}
            editable={!busy}
            value={input.rating}
            onChangeText={(rating) => panel.type({ rating })}
          />
          <Field
            aria-label="我的课程评价"
            placeholder="开始学习后分享你的真实体验"
            multiline
            maxLength={MAX_REVIEW_LENGTH}
            editable={!busy}
            value={input.body}
            onChangeText={(body) => panel.type({ body })}
          />
          <Button
            title="保存本机评价草稿"
            variant="light"
            disabled={busy}
            onPress={() => void panel.save()}
          />
          {review?.maySubmit && (
            <Button title="提交评价" disabled={busy} onPress={() => void panel.submit()} />
          )}
        </>
      )}
      <Button title="重新核对我的评价" variant="light" disabled={busy} onPress={() => void panel.load()} />
    </Card>
  );
}

function Standing({ review }: { review: CourseReviewState }) {
  const styles = useStyles();
  const { kind, maySubmit, draft } = review;
  if (kind === 'recorded') return null;
  return (
    <>
      <Notice>{NOTICES[kind]}</Notice>
      {kind === 'empty' && !maySubmit && <Notice>评价提交暂未开放，可先保存本机草稿。</Notice>}
      {isUnsettled(review) && <Text style={styles.body}>{`本机内容：${draft.body}`}</Text>}
    </>
  );
}

function Receipt({ receipt: { status, rating, body }, typed }: { receipt: CourseOwnReview; typed: string }) {
  const styles = useStyles();
  return (
    <>
      <Text style={styles.status}>{courseOwnReviewLabel(status)}</Text>
      <Text style={styles.small}>{`我的评分：${rating} 分`}</Text>
      <Text style={styles.body}>{body}</Text>
      {status !== 'published' && <Notice>这条评价目前不显示在公开评价中。</Notice>}
      {isFilledText(typed) && typed.trim() !== body && (
        <>
          <Notice>本机另有未提交的内容，未覆盖已有评价。</Notice>
          <Text style={styles.body}>{typed}</Text>
        </>
      )}
    </>
  );
}

const useStyles = paletteStyles((palette) => ({
  status: { ...socialTypography.author, color: palette.text },
  small: { ...socialTypography.meta, marginVertical: 4, color: palette.secondaryText },
  body: { ...socialTypography.feedBody, marginVertical: 4, color: palette.text },
}));
