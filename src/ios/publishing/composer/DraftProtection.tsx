import { useLease } from '../../../core/currentness/useLease';
import { isConfirmed } from '../../../core/isConfirmed';
import { Button, Header, Screen } from '../../../ui/widgets';
import { Notices } from '../../forms/Notices';
import type { Composer } from './useComposer';

export interface DraftProtectionProps {
  composer: Pick<Composer, 'author' | 'draftOwner' | 'message' | 'say' | 'clearForContext'>;
  /** True when that community has become the current one. */
  onSelectCommunity?: (communityId: string) => Promise<boolean>;
}

/** Stands in the composer's place while its input belongs to another account or community. */
export function DraftProtection({ composer, onSelectCommunity }: DraftProtectionProps) {
  const { author, draftOwner, message, say, clearForContext } = composer;
  const { isCurrent } = useLease([author.accountId, author.token, author.communityId], {
    followsForeground: false,
  });

  async function switchBack(): Promise<void> {
    const isBack = await onSelectCommunity?.(draftOwner.communityId).catch(() => false);
    if (!isBack) say('无法切回原社群，请检查当前成员权限');
  }

  async function clear(): Promise<void> {
    const agreed = await isConfirmed(
      '清空未保存草稿？',
      '只清空本页未保存输入；已保存的本机草稿、待核对记录和线上内容都保留。',
      { text: '确认清空', style: 'destructive' },
      '保留草稿',
    );
    if (agreed && isCurrent()) clearForContext();
  }

  return (
    <Screen>
      <Header eyebrow="DRAFT PROTECTION" title="草稿属于原社群" />
      <Notices
        texts={[
          '当前社群已切换，原草稿不会发送到新社群。可切回原社群继续编辑，或明确清空草稿。原上传任务已中止，切回后请检查附件状态。',
          message,
        ]}
      />
      {onSelectCommunity && draftOwner.accountId === author.accountId && (
        <Button title="切回原社群继续编辑" onPress={() => void switchBack()} />
      )}
      <Button title="清空草稿并切换" variant="danger" onPress={() => void clear()} />
    </Screen>
  );
}
