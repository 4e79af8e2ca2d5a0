/*
 * Draws two kinds of card from the phone's review records: one for a review whose outcome isn't
 * proven, and one for reviews already settled. Both work from the data in their props and keep no
 * state of their own. The unconfirmed card hands its button press to the caller, who also decides
 * through `busy` when it can be pressed.
 */
import { Text, View } from 'react-native';

import { androidDateTime } from '../../core/dateTime';
import { useRecordStyles } from '../../ui/useRecordStyles';
import { Button, Card, Notice } from '../../ui/widgets';
import { joinApplicationStatus } from '../membership/joinApplication';
import { withReason } from './confirmReview';
import type { JoinReviewHistoryEntry, UnconfirmedReview } from './joinReviewRecords';

/**
 * The end of the list is shown, because the journal appends finished reviews there. With seven
 * entries the heading says 7 and the card shows the third to the seventh.
 */
const SHOWN_ENTRIES = 5;
const SOURCES = { response: '已收到原申请处理响应', lookup: '仅核对当前状态，不代表本次请求成功' };

/**
 * An older record has no `createdAt`, so `'legacy' in review` puts a notice in place of the time.
 */
export function UnconfirmedReviewCard(props: {
  review: UnconfirmedReview;
  busy: boolean;
  onCheck: () => void;
}) {
  const { review, busy, onCheck } = props;
  const { applicantNickname: nickname, decision, reason } = review;
  const styles = useRecordStyles();
  return (
    <Card style={styles.lines}>
      <Text style={styles.title}>{`${nickname} · 审核结果待确认`}</Text>
      <Text style={styles.body}>
        {withReason(decision === 'approved' ? '拟通过入群' : '拟拒绝申请', reason)}
      </Text>
      {'legacy' in review ? (
        <Notice>旧记录缺少原始时间和服务地址，无法自动归属，记录会保留。</Notice>
      ) : (
        <Text style={styles.meta}>{`原申请时间：${androidDateTime(review.createdAt)}`}</Text>
      )}
      <Button title={`核对 ${nickname} 的审核结果`} variant="light" disabled={busy} onPress={onCheck} />
    </Card>
  );
}

export function ReviewHistoryCard({ history }: { history: readonly JoinReviewHistoryEntry[] }) {
  const styles = useRecordStyles();
  return (
    <Card style={styles.lines}>
      <Text style={styles.title}>{`原审核记录（${history.length}）`}</Text>
      {history.slice(-SHOWN_ENTRIES).map(({ original, current, source }) => (
        <View key={original.id}>
          <Text style={styles.body}>
            {`${original.applicantNickname} · 核对时状态：${joinApplicationStatus(current.status)}`}
          </Text>
          <Text
            style={styles.meta}
          >{`原申请：${androidDateTime(original.createdAt)} · ${SOURCES[source]}`}</Text>
        </View>
      ))}
    </Card>
  );
}
