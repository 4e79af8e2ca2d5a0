import { useState } from 'react';
import { View } from 'react-native';

import type { RunningOperation } from '../../../core/currentness/createOperations';
import { useOperation } from '../../../core/currentness/useOperation';
import { useScoped } from '../../../core/currentness/useScoped';
import { refusalOr } from '../../../core/messages/refusalOr';
import { fieldsOf } from '../../../core/request/apiError';
import { OpaqueRenderScope } from '../../../navigation/useOpaqueRenderKey';
import { Button, Outcome } from '../../../ui/widgets';
import type { CourseMediaContext } from '../../media/courseMediaContext';
import type { CourseVideoAsset } from '../library/videoAsset';
import { VideoDetail } from '../VideoPage';
import { phoneRequests } from '../videoRequests';
import {
  type BindingCheck,
  type BindingOutcome,
  createAndroidVideoBindingClient,
} from './createAndroidVideoBindingClient';
import { useAndroidCourseBindingSession, whileBusy } from './useAndroidCourseBindingSession';

interface BindingProps {
  context: CourseMediaContext;
  /** A video that the library has just verified. */
  selected: CourseVideoAsset;
}

interface Shown {
  check?: BindingCheck;
  outcome?: BindingOutcome;
}

const OUTCOMES = {
  ready: '已核对当前课时使用所选视频且已就绪；这不是发布成功回执。请重新载入课程以同步编辑版本。',
  pending: '当前绑定尚未就绪，只能继续核对，不会重复提交。',
  changed: '当前课时或素材版本已变化，未确认本次绑定完成。请重新核对，不会强行覆盖。',
  conflict: '课时或素材已被修改。已尝试重新读取当前状态；请重新核对后再决定，未自动覆盖。',
  unknown: '未收到可靠绑定回执。请核对原目标课时，不要重复提交。',
} as const;

const sentenceFor = (error: unknown) =>
  fieldsOf(error).status === 403
    ? '已无权操作此课时，请联系社群主或管理员'
    : refusalOr(error, '无法核对课时绑定，请重试；不会自动重复提交');

const checkSentence = ({ target, asset }: BindingCheck) =>
  target.assetId !== null && target.assetId !== asset.id
    ? '当前课时已有其他视频；确认后将替换，请谨慎核对。'
    : '已重新读取当前课时和所选视频。';

export function AndroidCourseVideoBinding({ enabled, ...props }: BindingProps & { enabled: boolean }) {
  if (!enabled) return null;
  return (
    <OpaqueRenderScope identity={JSON.stringify([props.context, props.selected])}>
      <BindingPanel {...props} />
    </OpaqueRenderScope>
  );
}

function BindingPanel({ context, selected }: BindingProps) {
  const session = useAndroidCourseBindingSession();
  const [{ check, outcome }, setShown] = useState<Shown>({});
  const operation = useOperation([], { sentenceFor, onLeave: () => setShown({}) });
  const { busy, message } = operation;
  const isCurrent = () => operation.isCurrent() && (session?.isCurrent() ?? true);
  // The client remembers what was inspected and sent, so it lasts as long as the stay.
  const client = useScoped([operation.isCurrent], () =>
    createAndroidVideoBindingClient({ context, enabled: true, ...phoneRequests(isCurrent) }),
  );

  /** `meanwhile` is what stays on the screen while the step runs. */
  function run(meanwhile: Shown, step: (running: RunningOperation) => Promise<Shown>): void {
    if (!isCurrent()) return;
    void operation.run((running) =>
      whileBusy(session, async () => {
        setShown(meanwhile);
        const shown = await step(running).catch((failure: unknown) => {
          setShown({});
          throw failure;
        });
        if (!running.isCurrent()) return;
        setShown(shown);
        if (shown.outcome?.status === 'ready') await session?.finish();
      }),
    );
  }
  const inspect = () => run({}, async ({ signal }) => ({ check: await client.inspect(selected, signal) }));
  const recover = () => run({ outcome }, async ({ signal }) => ({ outcome: await client.recover(signal) }));
  const confirm = () =>
    run({}, async ({ signal }) => {
      session?.markSubmitted();
      return { outcome: await client.confirm(signal) };
    });
  function cancel(): void {
    client.invalidate();
    setShown({});
  }

  const isUncertain = outcome?.status === 'unknown' || outcome?.status === 'pending';
  return (
    <View>
      <VideoDetail>
        只绑定当前课时，不发布课程、不上传视频。绑定后应重新载入课程，不要直接保存旧编辑版本。
      </VideoDetail>
      {message !== '' && (
        <Outcome inPlace danger>
          {message}
        </Outcome>
      )}
      {check && (
        <>
          <Outcome inPlace>{checkSentence(check)}</Outcome>
          <Button title="确认绑定到当前课时" disabled={busy} onPress={confirm} />
          <Button title="取消本次确认" variant="light" disabled={busy} onPress={cancel} />
        </>
      )}
      {outcome && <Outcome inPlace>{OUTCOMES[outcome.status]}</Outcome>}
      {isUncertain && <Button title="核对本次绑定状态" variant="light" disabled={busy} onPress={recover} />}
      {!isUncertain && !check && outcome?.status !== 'ready' && (
        <Button title="核对课时当前绑定" variant="light" disabled={busy} onPress={inspect} />
      )}
    </View>
  );
}
