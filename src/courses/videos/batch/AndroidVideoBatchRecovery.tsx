import { useState } from 'react';

import { useOperation } from '../../../core/currentness/useOperation';
import { useReading } from '../../../core/useReading';
import { OpaqueRenderScope } from '../../../navigation/useOpaqueRenderKey';
import { Button, Card, Notice, Outcome } from '../../../ui/widgets';
import { useAndroidCourseBindingSession, whileBusy } from '../binding/useAndroidCourseBindingSession';
import { VideoTitle } from '../VideoPage';
import type { CourseVideoScope } from '../videoRequests';
import type { VideoBatchRecord } from './batchRecord';
import { createExpoVideoBatchRegistration } from './createExpoVideoBatchRegistration';
import { recoverySentence } from './phaseSentences';

interface RecoveryProps {
  context: CourseVideoScope;
  isCurrent: () => boolean;
}

/** The batch that this phone has stored. Only inside a binding session can its request be sent again. */
export function AndroidVideoBatchRecovery({ enabled, ...props }: RecoveryProps & { enabled: boolean }) {
  if (!enabled) return null;
  return (
    <OpaqueRenderScope identity={JSON.stringify(props.context)}>
      <RecoveryPanel {...props} />
    </OpaqueRenderScope>
  );
}

function RecoveryPanel({ context, isCurrent: isHostCurrent }: RecoveryProps) {
  const session = useAndroidCourseBindingSession();
  const operation = useOperation([], {
    followsForeground: false,
    sentenceFor: () => '暂未取得可靠批次回执，原请求已保留；不会重建或更换请求标识',
  });
  const isCurrent = () => operation.isCurrent() && isHostCurrent();
  const client = () => createExpoVideoBatchRegistration(context, isCurrent, true);
  const stored = useReading([], {
    read: () => client().restore(),
    failure: () => '本机原批次记录无法读取，已保留，请联系管理员核对',
  });
  const [answered, setAnswered] = useState<VideoBatchRecord | null>(null);
  const record = answered ?? stored.value;
  const message = stored.error || operation.message;
  if (!record && message === '') return null;

  function recover(): void {
    if (!isCurrent() || !session?.isCurrent()) return;
    void operation.run(({ signal }) =>
      whileBusy(session, async () => {
        session.markSubmitted();
        const outcome = await client().submitOriginal(signal);
        if (!session.isCurrent()) return;
        setAnswered(outcome);
        if (outcome.phase === 'registered') await session.finish();
      }),
    );
  }

  const isOpen = record?.phase === 'prepared' || record?.phase === 'unknown';
  return (
    <Card>
      <VideoTitle>本机待核对批次</VideoTitle>
      {message !== '' && (
        <Outcome inPlace danger>
          {message}
        </Outcome>
      )}
      {record && (
        <Notice>
          {record.body.files.length} 个原始文件；{recoverySentence(record)}。不会上传文件或发布课程。
        </Notice>
      )}
      {isOpen && session?.isCurrent() && (
        <Button
          title="核对原批次登记（原请求重试）"
          variant="light"
          disabled={operation.busy}
          onPress={recover}
        />
      )}
      {record && !session && <Notice>请从课程编辑中的“批量选择视频并分配课时”入口继续核对。</Notice>}
    </Card>
  );
}
