import { memo } from 'react';
import { Text, View } from 'react-native';

import { androidStatusLabel } from '../../../core/messages/mobileErrorMessage';
import { OpaqueRenderScope } from '../../../navigation/useOpaqueRenderKey';
import { InnerList } from '../../../ui/virtualList/InnerList';
import { Button, Card, Field, Notice, Outcome } from '../../../ui/widgets';
import { useCourseCardStyles } from '../courseCardStyles';
import { canChangeSale } from './courseOperation';
import type { CourseOperationsRecord, OperatedLearner } from './courseOperationsRecord';
import { type CourseOperationsProps, useOperationsPanel } from './useOperationsPanel';

const shown = (figure: number | null) => figure ?? '—';

/** What is done with a running course: its sale, its delivery and its learners' access. */
export function AndroidCourseOperations(props: CourseOperationsProps) {
  const { accountId, token, communityId, courseId, allowDeliverySubmission = false } = props;
  return (
    <OpaqueRenderScope
      identity={[accountId, token, communityId, courseId, allowDeliverySubmission].join(':')}
    >
      <OperationsPanel {...props} />
    </OpaqueRenderScope>
  );
}

function OperationsPanel(props: CourseOperationsProps) {
  const panel = useOperationsPanel(props);
  const { record, message, locked, isUncertain } = panel;
  const styles = useCourseCardStyles();
  return (
    <View style={styles.buttons}>
      <Button
        title="读取学员与学习统计"
        variant="light"
        disabled={locked}
        onPress={() => void panel.load()}
      />
      {message !== '' && <Outcome>{message}</Outcome>}
      {isUncertain && <Notice danger>原操作尚未确认，请先点击“读取学员与学习统计”，不要重复提交。</Notice>}
      {record && <RecordCard record={record} panel={panel} mayDeliver={props.allowDeliverySubmission} />}
    </View>
  );
}

interface RecordCardProps {
  record: CourseOperationsRecord;
  panel: ReturnType<typeof useOperationsPanel>;
  mayDeliver?: boolean;
}

function RecordCard({ record, panel, mayDeliver }: RecordCardProps) {
  const { course, learners, activeLearnerCount, completedLearnerCount, completionPercent } = record;
  const { status, saleStatus } = course;
  const styles = useCourseCardStyles();
  const disabled = panel.locked || panel.isUncertain;
  const to = saleStatus === 'on_sale' ? 'off_sale' : 'on_sale';
  return (
    <Card style={styles.buttons}>
      <Text style={styles.line}>
        {`有效学员 ${shown(activeLearnerCount)} · 已完成 ${shown(completedLearnerCount)} · 完成率 ${shown(completionPercent)}%`}
      </Text>
      <Text style={styles.line}>
        {`销售状态：${androidStatusLabel('sale', saleStatus)} · 交付状态：${androidStatusLabel('course', status)}`}
      </Text>
      {canChangeSale(status) && (
        <Button
          title={to === 'on_sale' ? '上架课程' : '下架课程'}
          variant="light"
          disabled={disabled}
          onPress={() => void panel.ask({ kind: 'sale', from: saleStatus, to })}
        />
      )}
      {mayDeliver && status === 'published' && (
        <Button
          title="提交课程交付"
          variant="light"
          disabled={disabled}
          onPress={() => void panel.ask({ kind: 'delivery' })}
        />
      )}
      {learners.length > 0 && (
        <Field
          aria-label="学员访问限制原因"
          placeholder="限制原因（2至500字，会写入审计）"
          maxLength={500}
          editable={!panel.locked}
          value={panel.reason}
          onChangeText={panel.setReason}
        />
      )}
      <InnerList>
        {learners.map((learner, index) => (
          <LearnerCard key={index} learner={learner} disabled={disabled} onPress={panel.toggleAccess} />
        ))}
      </InnerList>
    </Card>
  );
}

interface LearnerCardProps {
  learner: OperatedLearner;
  disabled: boolean;
  onPress: (learner: OperatedLearner) => void;
}

const LearnerCard = memo(function LearnerCard({ learner, disabled, onPress }: LearnerCardProps) {
  const { nickname, progressPercent, blocked } = learner;
  const styles = useCourseCardStyles();
  return (
    <Card style={styles.lines}>
      <Text
        style={styles.line}
      >{`${nickname} · ${shown(progressPercent)}% · ${blocked ? '学习已暂停' : '正常'}`}</Text>
      <Button
        title={`${blocked ? '恢复' : '限制'} ${nickname} 学习`}
        variant="light"
        disabled={disabled}
        onPress={() => onPress(learner)}
      />
    </Card>
  );
});
