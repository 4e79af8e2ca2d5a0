import { memo, useDeferredValue, useRef } from 'react';

import { useController } from '../../../core/useController';
import { Button, Notice, Outcome } from '../../../ui/widgets';
import type { ManagedCourse } from '../../authoring/managedCourse';
import { unpublishedVideoLessons } from '../videoLessons';
import { VideoPage } from '../VideoPage';
import { BatchFileRow } from './BatchFileRow';
import { isVideoBatchTargetConflict, mayBeReplaced } from './batchRecord';
import { fileIdentity } from './batchSelection';
import { type BatchForm, type BatchFormHost, type BatchFormState, createBatchForm } from './createBatchForm';
import { phaseSentence } from './phaseSentences';

export function BatchFormPage(props: BatchFormHost) {
  const host = useRef(props);
  host.current = props;
  const [state, form] = useController(() => createBatchForm(props.lease, () => host.current));
  // Dimming every button takes long, and a press shouldn't wait for it. The form ignores them meanwhile.
  const busy = useDeferredValue(state.busy);
  return <BatchPages {...state} busy={busy} form={form} baseline={props.baseline} />;
}

interface BatchPagesProps extends BatchFormState {
  form: BatchForm;
  baseline: ManagedCourse;
}

const BatchPages = memo(function BatchPages(props: BatchPagesProps) {
  const { form, baseline, rows, choosing, record, message, blocked, busy } = props;
  const rowsDisabled = busy || (blocked && !record);
  const lessons = unpublishedVideoLessons(baseline);
  const titles = new Map(lessons.map(({ id, title }) => [id, title]));
  const targetOf = (lessonId: string | null) =>
    lessonId === null ? '请选择目标课时' : (titles.get(lessonId) ?? '原课时已变化');
  const hasLostLesson = record?.body.files.some(({ lessonId }) => !titles.has(lessonId)) ?? false;
  const holders = new Map(rows.map(({ lessonId }, index) => [lessonId, index]));
  const back = () => void form.back();
  const register = () => void form.register();
  const chooser = () => ({
    title: '选择目标课时',
    backLabel: '返回文件分配',
    onBack: back,
    virtualized: true,
    children: lessons.map(({ id, title }) => (
      <Button
        key={id}
        title={`分配到：${title}`}
        disabled={busy || (holders.get(id) ?? choosing) !== choosing}
        onPress={() => form.assign(id)}
      />
    )),
  });

  return (
    <VideoPage
      title="批量分配视频"
      onBack={back}
      virtualized
      inner={choosing === null ? undefined : chooser()}
    >
      <Notice>请选择1至200个视频，并逐一指定已保存且未发布的视频课时。</Notice>
      {!record && (
        <Button title="添加视频文件" disabled={busy || blocked} onPress={() => void form.addFiles()} />
      )}
      {record
        ? record.body.files.map(({ fileName, lessonId }, index) => (
            <BatchFileRow
              key={lessonId}
              form={form}
              index={index}
              fileName={fileName}
              target={targetOf(lessonId)}
              upload={form.uploadOf(record, index)}
              disabled={rowsDisabled}
            />
          ))
        : rows.map((row, index) => (
            <BatchFileRow
              key={fileIdentity(row.file)}
              form={form}
              index={index}
              row={row}
              fileName={row.file.fileName}
              target={targetOf(row.lessonId)}
              disabled={rowsDisabled}
            />
          ))}
      {message !== '' && (
        <Outcome inPlace danger>
          {message}
        </Outcome>
      )}
      {record && (
        <Notice>
          {record.body.files.length} 个视频的原始请求已保存。{phaseSentence(record)}登记不会开始传输或发布。
        </Notice>
      )}
      {record?.phase === 'prepared' && (
        <Button title="确认登记此批次" disabled={busy || hasLostLesson} onPress={register} />
      )}
      {record?.phase === 'unknown' && <Button title="用原请求核对批次" disabled={busy} onPress={register} />}
      {record && isVideoBatchTargetConflict(record) && (
        <Button title="重新核对并创建新尝试" disabled={busy} onPress={() => void form.tryAnew()} />
      )}
      {record && mayBeReplaced(record) && (record.phase === 'registered' || hasLostLesson) && (
        <Button title="新建另一批视频" variant="light" disabled={busy} onPress={() => form.beginAnother()} />
      )}
      {!record && (
        <Button
          title="核对所选课时"
          disabled={busy || blocked || rows.length === 0 || holders.has(null)}
          onPress={() => void form.prepare()}
        />
      )}
      <Button title="返回课程编辑" variant="light" disabled={busy} onPress={back} />
    </VideoPage>
  );
});
