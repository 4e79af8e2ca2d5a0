import { apiRequest } from '../../../core/api';
import { useOperation } from '../../../core/currentness/useOperation';
import { useScoped } from '../../../core/currentness/useScoped';
import { isConfirmed } from '../../../core/isConfirmed';
import { useReading } from '../../../core/useReading';
import { shareSheet } from '../../../platform/shareSheet';
import { useIOSRouteFocus } from '../../../ui/ios/routeContext';
import { Notice, Outcome, SpacedButton } from '../../../ui/widgets';
import { growthManagementEnabled, iosRedemptionOperationV1Enabled } from './growthManagement';
import { IOSManagedEditor } from './IOSManagedEditor';
import {
  batchDefinitions,
  initialFields,
  readRedemptionTargets,
  reviewDefinitions,
  targetFields,
} from './managedFields';
import { draftScopeOf, type GrowthTask, openGrowthManagement } from './openGrowthManagement';

const TITLES = { batch: '生成兑换码', disable: '停用兑换码', review: '审核贡献' };

const askToShare = () =>
  isConfirmed('分发兑换码', '将通过系统分享所选完整兑换码，请确认接收者，不要公开传播。', {
    text: '核对并分享',
  });

const share = (message: string) =>
  shareSheet.share({ message }).then(
    (outcome) =>
      outcome === 'dismissed' ? '已取消分享，兑换码状态未变。' : '已交由系统分享；是否送达请向接收者确认。',
    () => '分享结果还没确认，请先向接收者核实，再决定是否重试。',
  );

/** One operation of an owner: making codes, disabling or sharing one, or reviewing a contribution. */
export function IOSGrowthManagement({ onConfirmed, ...task }: GrowthTask & { onConfirmed?: () => void }) {
  const { operation, token, accountId, communityId, targetId, batchId } = task;
  const { focused } = useIOSRouteFocus();
  const isOpen = growthManagementEnabled();
  const canWrite = isOpen && (operation === 'review' || iosRedemptionOperationV1Enabled());
  const scope = draftScopeOf(task);
  const sharing = useOperation([scope, token, accountId, batchId, focused, isOpen, canWrite], {
    active: focused,
    sentenceFor: () => '暂时无法确认分享条件，请检查权限、有效期与兑换码状态。',
  });
  const { active, isCurrent } = sharing;
  const client = useScoped([isCurrent], () => openGrowthManagement(task, isCurrent));

  const benefits = useReading([isCurrent], {
    paused: operation !== 'batch' || !isOpen || !active,
    async read(signal) {
      const base = `/communities/${encodeURIComponent(communityId)}`;
      const replies = ['', '/courses', '/activities'].map((rest) =>
        apiRequest(base + rest, { signal }, token),
      );
      return readRedemptionTargets(await Promise.all(replies), communityId);
    },
    failure: () => '暂时无法读取可选权益，请重试。',
  });

  async function distribute(): Promise<void> {
    if (!targetId || !batchId) return;
    await sharing.askAndRun(askToShare, async (running) => {
      const message = await client.distribution(batchId, [targetId]);
      return running.isCurrent() ? share(message) : undefined;
    });
  }

  return (
    <>
      {benefits.error !== '' && <Notice>{benefits.error}</Notice>}
      {sharing.message !== '' && <Outcome>{sharing.message}</Outcome>}
      {benefits.loading && <Notice>正在读取可选权益，请稍候…</Notice>}
      {benefits.error !== '' && (
        <SpacedButton title="重新读取可选权益" variant="light" onPress={benefits.reload} />
      )}
      <IOSManagedEditor
        {...{ client, scope, onConfirmed }}
        title={TITLES[operation]}
        flow={operation}
        enabled={canWrite && active}
        recoveryEnabled={operation === 'review' ? undefined : active}
        initialFields={initialFields(task)}
        targetFields={targetFields(task)}
        definitions={(fields) => {
          if (operation === 'batch') return batchDefinitions(fields, benefits.value);
          return operation === 'review' ? reviewDefinitions(fields) : [];
        }}
      />
      {operation === 'disable' && (
        <SpacedButton
          title="分发所选兑换码"
          variant="light"
          disabled={!isOpen || sharing.busy || !active}
          onPress={() => void distribute()}
        />
      )}
    </>
  );
}
