import { memo } from 'react';
import { View } from 'react-native';

import { AndroidAuthoringField, AndroidPageSummary } from '../../ui/pageChrome';
import { Button, Checkbox, Field, Notice } from '../../ui/widgets';
import { AndroidPaidAttachmentUploads } from '../attachments/AndroidPaidAttachmentUploads';
import type { PaidPostDraft } from './paidPostAuthorRules';
import type { PaidPostAuthor } from './useAndroidPaidPostAuthor';

export interface AndroidPaidPostEditorProps {
  value: PaidPostAuthor;
  disabled?: boolean;
}

export const AndroidPaidPostEditor = memo(function AndroidPaidPostEditor({
  value,
  disabled = false,
}: AndroidPaidPostEditorProps) {
  const { draft, allowed, loading, publishingEnabled, privateAttachmentsEnabled, uploads } = value;
  const isLocked = disabled || !allowed;
  const edit = (change: Partial<PaidPostDraft>) => value.setDraft((before) => ({ ...before, ...change }));

  return (
    <View>
      <Checkbox
        label="设置为付费图文"
        mark="box"
        checked={draft.enabled}
        disabled={isLocked}
        onChange={(enabled) => edit({ enabled })}
      />
      {!allowed && <Notice>付费图文由获得授权的社群主或内容管理员发布。</Notice>}
      {!draft.enabled && uploads.entries.length > 0 && (
        <Notice>本机保留了私有附件记录，开启付费图文后可继续处理。</Notice>
      )}
      {draft.enabled && (
        <>
          <AndroidPageSummary>上方正文和图片用于免费预览。下方正文仅向获准读者展示。</AndroidPageSummary>
          <Field
            multiline
            placeholder="填写付费解锁后的正文"
            value={draft.body}
            editable={!isLocked}
            onChangeText={(body) => edit({ body })}
          />
          <AndroidAuthoringField
            label="解锁价格（元）"
            placeholder="0.01–1000 元"
            keyboardType="decimal-pad"
            value={draft.price}
            editable={!isLocked}
            onChangeText={(price) => edit({ price })}
          />
          <Availability {...value} />
          <Button
            title="重新检查付费发布"
            variant="light"
            disabled={isLocked || loading}
            onPress={value.reload}
          />
          <AndroidPaidAttachmentUploads
            value={uploads}
            disabled={isLocked || !publishingEnabled || !privateAttachmentsEnabled}
          />
          {!privateAttachmentsEnabled && <Notice>当前社群暂未开放私有附件上传，已上传记录会保留。</Notice>}
        </>
      )}
    </View>
  );
});

function Availability({ loading, error, publishingEnabled }: PaidPostAuthor) {
  if (loading) return <Notice>正在检查付费发布是否可用…</Notice>;
  if (error !== '') return <Notice danger>{error}</Notice>;
  return (
    <Notice>
      {publishingEnabled
        ? '保存或发布前会再次检查资格。读者支付方式与钻石报价以实际展示为准；发布不代表收款已开放。'
        : '当前社群暂未开放付费图文发布，可继续编辑和预览，暂不能提交。'}
    </Notice>
  );
}
