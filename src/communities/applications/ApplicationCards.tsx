import { StyleSheet, Text } from 'react-native';

import { androidDateTime } from '../../core/dateTime';
import { Pressable } from '../../ui/Pressable';
import { socialTokens } from '../../ui/tokens';
import { useRecordStyles } from '../../ui/useRecordStyles';
import { Button, ButtonRow, Card, Field, Outcome } from '../../ui/widgets';
import { type JoinApplication, joinApplicationStatus } from '../membership/joinApplication';
import { MAX_REASON_LENGTH } from './joinReviewRecords';
import { type JoinApplications, REASON_MISSING } from './useJoinApplications';

interface ApplicationProps {
  application: JoinApplication;
  page: JoinApplications;
}

const isUnconfirmed = ({ application, page }: ApplicationProps) =>
  page.unconfirmed.some(({ id }) => id === application.id);

function DecisionForm({ application, page, placeholder }: ApplicationProps & { placeholder?: string }) {
  const { id, applicantNickname: nickname } = application;
  const { busy } = page.operation;
  return (
    <>
      <Field
        aria-label={`审核说明 ${nickname}`}
        placeholder={placeholder}
        maxLength={MAX_REASON_LENGTH}
        value={page.reasons[id] ?? ''}
        onChangeText={(reason) => page.typeReason(id, reason)}
      />
      <ButtonRow>
        <Button
          title={`通过 ${nickname}`}
          disabled={busy}
          onPress={() => void page.review(application, 'approved')}
        />
        <Button
          title={`拒绝 ${nickname}`}
          variant="light"
          disabled={busy}
          onPress={() => void page.review(application, 'rejected')}
        />
      </ButtonRow>
      {page.unexplainedId === id && (
        <Outcome below danger>
          {REASON_MISSING}
        </Outcome>
      )}
    </>
  );
}

export function ApplicationCard(props: ApplicationProps) {
  const { application, page } = props;
  const { applicantNickname: nickname, status, message } = application;
  const styles = useRecordStyles();
  return (
    <Card style={styles.lines}>
      <Pressable
        role="button"
        aria-label={`查看申请 ${nickname}`}
        accessibilityValue={{
          text: `${joinApplicationStatus(status)}，${androidDateTime(application.createdAt)}`,
        }}
        disabled={page.operation.busy}
        onPress={() => void page.openDetail(application)}
        style={[styles.lines, layout.opener]}
      >
        <Text style={styles.title}>{`${nickname} · ${joinApplicationStatus(status)}`}</Text>
        <Text style={styles.meta}>{`${androidDateTime(application.createdAt)}\u3000›`}</Text>
      </Pressable>
      <Text style={styles.body}>{message === null ? '申请说明暂未提供' : message || '未填写申请说明'}</Text>
      {status !== 'pending' ? (
        <Text style={styles.meta}>{application.reviewReason ?? '已完成审核'}</Text>
      ) : isUnconfirmed(props) ? (
        <Text style={styles.meta}>审核结果待确认，请先核对原申请</Text>
      ) : (
        <DecisionForm {...props} placeholder="拒绝时至少填写两个字的原因" />
      )}
    </Card>
  );
}

export function ApplicationDetail(props: ApplicationProps) {
  const { applicantNickname, applicantNumericId: number, status, ...application } = props.application;
  const { createdAt, reviewedAt, message, reviewReason } = application;
  const styles = useRecordStyles();
  return (
    <Card style={styles.lines}>
      <Text style={styles.title}>{`${applicantNickname} · 申请详情`}</Text>
      <Text style={styles.accent}>{joinApplicationStatus(status)}</Text>
      <Text style={styles.meta}>{`Zentrova通行证：${number === null ? '未提供' : `ZTV${number}`}`}</Text>
      <Text style={styles.meta}>{`申请时间：${androidDateTime(createdAt)}`}</Text>
      <Text style={styles.meta}>{`处理时间：${reviewedAt ? androidDateTime(reviewedAt) : '尚未提供'}`}</Text>
      <Text style={styles.body}>{message || '未填写申请说明'}</Text>
      <Text style={styles.meta}>{reviewReason || '未填写审核说明'}</Text>
      {status === 'pending' && !isUnconfirmed(props) && <DecisionForm {...props} />}
      <Button title="返回申请列表" variant="light" onPress={props.page.closeDetail} />
    </Card>
  );
}

const layout = StyleSheet.create({ opener: { minHeight: socialTokens.touchTarget.android } });
