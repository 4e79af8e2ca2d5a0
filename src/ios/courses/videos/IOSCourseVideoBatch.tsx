import { Button, Notice, Outcome, SectionTitle } from '../../../ui/widgets';
import { BatchHistory } from './batch/BatchHistory';
import { NumberedLines } from './batch/NumberedLines';
import { StoredBatch } from './batch/StoredBatch';
import { useVideoBatch, type VideoBatchProps } from './batch/useVideoBatch';
import { courseVideoBatchCasEnabled } from './batch/videoBatchPlan';
import { IOSCourseBatchTargets } from './IOSCourseBatchTargets';
import { IOSCourseVideoBatchTransfer } from './IOSCourseVideoBatchTransfer';

/** Pairs prepared videos with empty lessons, registers them as one batch, and follows that batch. */
export function IOSCourseVideoBatch(props: VideoBatchProps) {
  const { context, course, files, onBegin } = props;
  const batch = useVideoBatch(props);
  const { stay, stored, isNext, candidates, targets, confirmation, enabled, canCreate, message } = batch;
  const isShut = !courseVideoBatchCasEnabled();
  const titleOf = (lessonId: string) => candidates.find(({ id }) => id === lessonId)?.title ?? '';

  return (
    <>
      <SectionTitle>批量上传视频</SectionTitle>
      <Notice>
        请先在课程中添加并保存视频课时，再为每个文件选择对应课时。创建任务不会开始上传或发布课程；请确认没有选错课时，避免替换已有视频。
      </Notice>
      {message !== '' && <Outcome danger={batch.failed}>{message}</Outcome>}
      {batch.unreadable && <Notice danger>无法读取本机保存的上传记录，请稍后重试。现有记录未被修改。</Notice>}
      {isShut && <Notice>批量视频上传暂未开放，已选择的视频和保存的记录会保留。</Notice>}
      {stored && <StoredBatch {...{ batch, stored }} />}
      {stored?.value.receipt && !isNext && (
        <IOSCourseVideoBatchTransfer
          {...{ context, onBegin }}
          record={stored}
          disabled={!batch.loaded || batch.busy || isShut}
          onBusy={batch.setTransferBusy}
          onSaved={batch.adopt}
        />
      )}
      {(!stored || isNext) && (
        <>
          {candidates.length === 0 && <Notice>请先在课程中添加并保存空的视频课时，再来上传。</Notice>}
          <IOSCourseBatchTargets
            {...{ course, files, targets, enabled }}
            isCurrent={stay.isCurrent}
            onSelect={batch.assign}
          />
          <Button
            title="检查视频与课时"
            disabled={!canCreate || files.length === 0 || candidates.length === 0}
            onPress={batch.check}
          />
          {confirmation && (
            <>
              <NumberedLines
                label="本次视频清单"
                items={confirmation.plan.files}
                enabled={enabled}
                line={({ fileName, lessonId }) => `${fileName} → ${titleOf(lessonId)}`}
              />
              <Button
                title={isNext ? '确认创建下一批并保留记录' : '确认创建上传任务（暂不上传）'}
                disabled={!canCreate}
                onPress={batch.create}
              />
            </>
          )}
        </>
      )}
      {stored && stored.history.length > 0 && <BatchHistory batch={batch} history={stored.history} />}
    </>
  );
}
