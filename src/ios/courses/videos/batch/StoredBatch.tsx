import { Button, Notice } from '../../../../ui/widgets';
import { assetLine, OLDER_RECORD } from './batchSentences';
import { NumberedLines } from './NumberedLines';
import type { VideoBatchSection } from './useVideoBatch';
import { TARGET_CHANGED, videoBatchCompleted } from './videoBatchRequest';
import { MAX_HISTORY, type StoredVideoBatch } from './videoBatchStorage';

/** Where the stored request stands, and the one way in which it can go on. */
export function StoredBatch({ batch, stored }: { batch: VideoBatchSection; stored: StoredVideoBatch }) {
  const { enabled, canCreate, confirmation, isNext } = batch;
  const { confirmed, plan, receipt, rejection, expectedBindings } = stored.value;
  const isHistoryFull = stored.history.length >= MAX_HISTORY;
  return (
    <>
      <Notice>{`${confirmed ? '任务状态已更新' : '任务状态待确认'} · ${plan.files.length}个视频`}</Notice>
      {receipt && (
        <NumberedLines
          label="视频状态"
          items={receipt.items}
          enabled={enabled}
          line={({ asset }) => assetLine(asset)}
        />
      )}
      <Button
        title="刷新这批视频状态"
        variant="light"
        disabled={!enabled || !receipt}
        onPress={() => batch.refresh(stored)}
      />
      {!receipt && !expectedBindings && <Notice>{OLDER_RECORD}</Notice>}
      {!receipt && !rejection && expectedBindings && (
        <Button title="继续创建这批上传任务" disabled={!canCreate} onPress={() => batch.resubmit(stored)} />
      )}
      {expectedBindings && rejection === TARGET_CHANGED && (
        <>
          <Notice>上次未能创建这批上传任务，记录已保留。请重新检查每个视频对应的课时，再确认创建。</Notice>
          <Button title="重新检查视频与课时" variant="light" disabled={!canCreate} onPress={batch.check} />
          {confirmation && (
            <>
              <Notice>仍使用上次选择的视频和课时。确认后会重新尝试创建上传任务，并保留上次记录。</Notice>
              <NumberedLines
                label="重新创建的视频"
                items={confirmation.plan.files}
                enabled={enabled}
                line={({ fileName }) => `${fileName} · 对应课时`}
              />
              <Button title="确认重新创建并保留记录" disabled={!canCreate} onPress={batch.create} />
            </>
          )}
        </>
      )}
      {!isNext && videoBatchCompleted(stored.value) && (
        <Button
          title="准备下一批视频"
          disabled={!canCreate || isHistoryFull}
          onPress={() => batch.beginNext(stored)}
        />
      )}
      {isHistoryFull && (
        <Notice>本机已保存10条历史上传记录，暂时不能创建下一批。请保留这些记录并联系管理员处理。</Notice>
      )}
      {isNext && (
        <Button title="取消下一批准备" variant="light" disabled={!enabled} onPress={batch.cancelNext} />
      )}
    </>
  );
}
