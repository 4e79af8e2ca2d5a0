import { useLayoutEffect } from 'react';
import { Text } from 'react-native';

import { useScoped } from '../../../core/currentness/useScoped';
import { Button, Notice, Outcome } from '../../../ui/widgets';
import { readFailure } from '../../failureSentences';
import { useTextStyles } from '../../useTextStyles';
import { isCancelled, staysUnpublished, type VideoBatchItem } from './batch/readVideoBatch';
import type { StoredVideoBatch } from './batch/videoBatchStorage';
import { IOSCoursePagedList } from './IOSCoursePagedList';
import { createVideoBatchTransfer } from './transfer/createVideoBatchTransfer';
import { pickSameVideo } from './transfer/pickSameVideo';
import { useStayState, useVideoSection, type VideoSectionProps } from './useVideoSection';

interface TransferProps extends VideoSectionProps {
  record: StoredVideoBatch;
  onSaved: (record: StoredVideoBatch) => void;
  onBusy: (busy: boolean) => void;
}

interface Choices {
  progress?: string;
  asksToCancel?: boolean;
  /** The item that one more press sends again. */
  armedId?: string;
}

type Work = (client: ReturnType<typeof createVideoBatchTransfer>, signal: AbortSignal) => Promise<unknown>;

const FAILURE =
  '暂时无法完成，请先刷新视频状态。若文件无法读取，请重新选择同一个视频文件；已保存的记录不会丢失。';

/** Uploads, pauses, refreshes and cancels a registered batch. */
export function IOSCourseVideoBatchTransfer(props: TransferProps) {
  const { context, record, onSaved, onBusy } = props;
  const { key, plan, receipt, confirmed, cancelRequested, transfers } = record.value;
  const texts = useTextStyles();
  const { stay, busy, message, failed, isIdle, ...section } = useVideoSection(props, {
    scope: [key],
    sentenceFor: readFailure(FAILURE),
  });
  const [{ progress, asksToCancel, armedId }, { change }] = useStayState<Choices>(stay, {});
  const reselected = useScoped<Record<string, string>>([key, stay.generation], () => ({}));

  useLayoutEffect(() => {
    onBusy(busy);
    return () => onBusy(false);
  }, [busy, onBusy]);

  if (!receipt) return null;
  const cancelled = isCancelled(receipt);
  const enabled = stay.active && !busy;
  const mayUpload = enabled && confirmed && !cancelRequested && staysUnpublished(receipt);

  const run = (work: Work, outcome: string) =>
    void section.run(async ({ signal, isCurrent }) => {
      change({ armedId: undefined, asksToCancel: false });
      const client = createVideoBatchTransfer(context, record, isCurrent, onSaved, (number, total, percent) =>
        change({ progress: `文件 ${number}/${total} · ${percent}%` }),
      );
      await work(client, signal);
      return outcome;
    }, true);

  const upload = (outcome: string, onlyItemId?: string) =>
    run((client, signal) => client.upload(signal, onlyItemId, reselected), outcome);
  const inspect = () =>
    run(
      (client, signal) => client.inspect(signal),
      '视频处理状态已更新。请回到课程检查视频是否可以播放；课程不会自动发布。',
    );
  const cancel = () =>
    run((client, signal) => client.cancel(signal), '已确认取消这批上传，已保存的视频不会删除。');
  const pause = () => section.pause('上传已暂停，记录已保留。继续前请先刷新视频状态。');

  function renderItem({ id }: VideoBatchItem, index: number) {
    const file = plan.files[index]!;
    const number = index + 1;
    const reselect = () =>
      void section.run(async ({ isCurrent }) => {
        const uri = await pickSameVideo(file, isCurrent);
        if (!uri) return '';
        reselected[id] = uri;
        return '已确认是同一个视频文件，可以继续上传；没有创建新任务。';
      });
    return (
      <>
        <Text style={texts.body}>{`视频 ${number}：${file.fileName}`}</Text>
        <Button title={`重新选择视频 ${number}`} variant="light" disabled={!mayUpload} onPress={reselect} />
        {transfers?.[id]?.phase === 'sending' && (
          <>
            <Notice>
              还不能确认这个视频是否已上传。请先刷新视频处理状态；仅在确认需要重传后，才重新上传同一个文件。
            </Notice>
            <Button
              title={`准备重新上传视频 ${number}`}
              variant="light"
              disabled={!mayUpload}
              onPress={() => isIdle() && change({ armedId: id })}
            />
            {armedId === id && (
              <Button
                title={`确认从头上传视频 ${number}`}
                disabled={!mayUpload}
                onPress={() => upload('本次重新上传操作已结束，请刷新视频处理状态。', id)}
              />
            )}
          </>
        )}
      </>
    );
  }

  return (
    <>
      <Notice>
        视频会按顺序逐个上传，每个文件最大2GiB。暂停不会删除视频；上传后还需等待视频处理，并确认课时可以播放，课程不会自动发布。
      </Notice>
      {message !== '' && <Outcome danger={failed}>{message}</Outcome>}
      {progress !== undefined && <Text style={texts.body}>{progress}</Text>}
      {cancelled && <Notice>这批视频的上传已取消，已保存的视频不会删除。</Notice>}
      {!cancelled && cancelRequested && (
        <Notice>取消结果还未确认，已暂停后续上传。可继续确认取消，请勿新建重复任务。</Notice>
      )}
      <Button
        title="开始或继续上传"
        disabled={!mayUpload}
        onPress={() => upload('本次上传操作已结束，请刷新视频处理状态并确认课时可以播放；课程不会自动发布。')}
      />
      <Button title="暂停上传" variant="light" disabled={!busy} onPress={pause} />
      <Button title="刷新视频处理状态" variant="light" disabled={!enabled} onPress={inspect} />
      <IOSCoursePagedList
        label="上传文件"
        items={receipt.items}
        itemKey={({ id }) => id}
        {...{ enabled, renderItem }}
      />
      {!cancelled && (
        <Button
          title={cancelRequested ? '继续确认取消' : '取消本批上传'}
          variant="light"
          disabled={!enabled}
          onPress={() => isIdle() && change({ asksToCancel: true })}
        />
      )}
      {!cancelled && asksToCancel && (
        <>
          <Notice>取消后会停止这批视频的后续上传，不会删除已经保存的视频，也不会自动发布课程。</Notice>
          <Button title="确认取消这批上传" disabled={!enabled} onPress={cancel} />
        </>
      )}
    </>
  );
}
