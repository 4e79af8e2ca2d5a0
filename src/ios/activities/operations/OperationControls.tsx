import { Text } from 'react-native';

import { serverNow } from '../../../core/serverClock';
import { IOSDateTimeField } from '../../../ui/ios/IOSDateTimeField';
import { Button, Card, Field, Notice, SectionTitle } from '../../../ui/widgets';
import { useTextStyles } from '../../useTextStyles';
import type { ManagedActivityRecord } from '../managedActivity';
import { hasPaidTicket, SCHEDULE_TIMES } from '../operationRules';
import { statusLine } from '../statusLine';
import { type ActivityOperations, MAX_REASON } from './useActivityOperations';

const TIME_LABELS = {
  startsAt: '新的开始时间',
  endsAt: '新的结束时间',
  registrationEndsAt: '新的报名截止时间',
};

interface OperationControlsProps {
  activity: ManagedActivityRecord;
  operations: ActivityOperations;
  scopeKey: string;
  onRecap: () => void;
  onScan: () => void;
}

export function OperationControls({
  activity,
  operations,
  scopeKey,
  onRecap,
  onScan,
}: OperationControlsProps) {
  const text = useTextStyles();
  const { list, cleanup, locked, moved, move, mutate } = operations;
  const { status, isListed } = activity;
  const isClosed = locked || status === 'cancelled' || status === 'completed';
  const isPaid = hasPaidTicket(activity);
  const count = list.loaded ? `共 ${list.total} 条报名，已读取 ${list.items.length} 条` : '报名数量待确认';
  return (
    <>
      <Card>
        <Text style={text.headline}>{activity.title}</Text>
        <Text style={text.footnote}>{statusLine(activity, count)}</Text>
      </Card>
      <Field
        multiline
        aria-label="活动操作原因"
        placeholder="操作原因或发送给报名者的说明"
        maxLength={MAX_REASON}
        value={operations.reason}
        editable={!locked}
        onChangeText={operations.setReason}
      />
      <Button
        title={isListed ? '下架活动' : '重新上架'}
        disabled={locked || !['published', 'registration_closed', 'postponed'].includes(status)}
        onPress={() => mutate(isListed ? 'unlist' : 'relist')}
      />

      <SectionTitle>调整时间与地点</SectionTitle>
      {SCHEDULE_TIMES.map((time) => (
        <IOSDateTimeField
          key={time}
          label={TIME_LABELS[time]}
          value={moved[time] ?? activity[time]}
          scopeKey={scopeKey}
          disabled={locked}
          onChange={(value) => move({ [time]: value })}
        />
      ))}
      <Field
        aria-label="新的活动地点"
        value={moved.location ?? activity.location}
        editable={!locked}
        onChangeText={(location) => move({ location })}
      />
      <Button title="保存时间地点并通知" disabled={isClosed} onPress={() => mutate('postpone')} />
      {isPaid && <Notice>活动包含付费票种，当前版本不支持取消付费活动；此处不会发起退款。</Notice>}
      <Button
        title="取消免费活动"
        variant="light"
        disabled={isClosed || isPaid}
        onPress={() => mutate('cancel')}
      />
      <Button
        title="确认履约完成"
        variant="light"
        disabled={isClosed || Date.parse(activity.endsAt) > serverNow()}
        onPress={() => mutate('complete')}
      />
      <Button
        title="编辑活动回顾"
        variant="light"
        disabled={locked || status === 'cancelled'}
        onPress={onRecap}
      />

      <SectionTitle>报名与签到</SectionTitle>
      <Button title="扫码签到" disabled={locked} onPress={onScan} />
      <Button
        title="导出报名与签到CSV"
        variant="light"
        disabled={locked || cleanup.cleaning || cleanup.failed}
        onPress={operations.exportCsv}
      />
      {cleanup.failed && (
        <>
          <Notice>报名与签到临时文件尚未清理，请先重试清理。</Notice>
          <Button
            title="重试清理临时文件"
            variant="light"
            disabled={locked || cleanup.cleaning}
            onPress={() => void cleanup.cleanExportFiles()}
          />
        </>
      )}
    </>
  );
}
