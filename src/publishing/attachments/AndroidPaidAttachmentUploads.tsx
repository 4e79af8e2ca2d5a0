import { memo } from 'react';
import { View } from 'react-native';

import { isConfirmed } from '../../core/isConfirmed';
import { useLatest } from '../../navigation/useLatest';
import { MAX_ATTACHMENTS } from '../../social/paid/paidAttachments';
import { AndroidFlatSection, AndroidSectionHeading, AndroidSemanticText } from '../../ui/pageChrome';
import { Button, Notice, Outcome } from '../../ui/widgets';
import { isUploaded } from './paidAttachmentJournal';
import type { PaidAttachmentBinding } from './usePaidAttachmentUploads';

export interface AndroidPaidAttachmentUploadsProps {
  value: PaidAttachmentBinding;
  disabled?: boolean;
}

export const AndroidPaidAttachmentUploads = memo(function AndroidPaidAttachmentUploads({
  value,
  disabled = false,
}: AndroidPaidAttachmentUploadsProps) {
  const { client, loaded, entries, busy, error, progress } = value;
  const isLocked = disabled || busy || !loaded || !client;
  const isLockedNow = useLatest(isLocked);

  async function remove(localId: string): Promise<void> {
    const question = '仅移除本机待发布记录，不会删除服务器上的文件。';
    const isWanted = await isConfirmed('移除待发布附件', question, { text: '确认移除' });
    if (isWanted && !isLockedNow.current) await value.discard(localId);
  }

  return (
    <View>
      <AndroidSectionHeading>私有附件 · 单个50MB以内</AndroidSectionHeading>
      <Notice>图片、PDF、Office、ZIP或TXT仅向获准读者提供，不会作为免费预览公开。</Notice>
      {error !== '' && <Outcome danger>{error}</Outcome>}
      {busy && <Notice>{`正在处理原附件 · ${progress}%`}</Notice>}
      {entries.map(({ localId, fileName, phase }) => (
        <AndroidFlatSection key={localId}>
          <AndroidSemanticText>{`${fileName} · ${phase === 'ready' ? '可用于发布' : '等待确认'}`}</AndroidSemanticText>
          {phase === 'init_unknown' && (
            <Notice>上次上传准备结果尚未确认，不会重复创建附件。请保留记录并联系管理员。</Notice>
          )}
          {phase === 'upload_pending' && (
            <Button
              title={`确认原附件 ${fileName}`}
              variant="light"
              disabled={isLocked}
              onPress={() => void value.confirm(localId)}
            />
          )}
          {isUploaded({ phase }) && (
            <Button
              title={`移除 ${fileName}`}
              variant="light"
              disabled={isLocked}
              onPress={() => void remove(localId)}
            />
          )}
        </AndroidFlatSection>
      ))}
      <Button
        title="选择私有附件并上传"
        variant="light"
        disabled={isLocked || entries.length >= MAX_ATTACHMENTS || !entries.every(isUploaded)}
        onPress={() => void value.select()}
      />
      <Button title="重新读取附件记录" variant="light" disabled={busy} onPress={() => void value.refresh()} />
    </View>
  );
});
