/*
 * Shows one history record as a card and, when the record carries `changes`, a button that folds
 * its details in and out. The parent decides which card is open, so the card keeps no state and
 * only calls `onToggle`. Member events and audit entries share the component and are told apart by
 * the fields they hold.
 */
import { Fragment } from 'react';

import { Button, RecordCard, RecordLine, RecordNote } from '../../ui/widgets';
import type { AuditRecord, HistoryRecord } from './historyPage';
import { communityReportAction, communityReportDate } from './reportFormats';

interface HistoryCardProps {
  record: HistoryRecord;
  isOpen: boolean;
  onToggle: () => void;
}

export function HistoryCard({ record, isOpen, onToggle }: HistoryCardProps) {
  return (
    <RecordCard
      title={communityReportAction(record.action)}
      lines={[
        'memberNickname' in record ? `成员：${record.memberNickname}` : '',
        `操作人：${record.actorNickname}`,
      ]}
      footnote={communityReportDate(record.createdAt)}
    >
      {'changes' in record && (
        <>
          <Button title={isOpen ? '收起变更详情' : '查看变更详情'} variant="light" onPress={onToggle} />
          {isOpen && <Changes {...record} />}
        </>
      )}
    </RecordCard>
  );
}

/**
 * `label` is the key of each change, so labels must stay unique within one record. A null or empty
 * reason prints no line.
 */
function Changes({ reason, changes }: AuditRecord) {
  return (
    <>
      {reason ? <RecordLine>{`原因：${reason}`}</RecordLine> : null}
      {changes.map(({ label, before, after }) => (
        <Fragment key={label}>
          <RecordNote>{label}</RecordNote>
          <RecordLine>{`变更前：${before}`}</RecordLine>
          <RecordLine>{`变更后：${after}`}</RecordLine>
        </Fragment>
      ))}
      {changes.length === 0 && <RecordNote>此记录未提供可展示的字段变更</RecordNote>}
    </>
  );
}
