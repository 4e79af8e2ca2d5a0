import { StyleSheet, View } from 'react-native';

import { AndroidAuthoringField, AndroidSectionHeading } from '../../ui/pageChrome';
import { Checkbox, Notice } from '../../ui/widgets';
import { AndroidPaidAttachmentUploads } from '../attachments/AndroidPaidAttachmentUploads';
import { MAX_BODY, MAX_TITLE } from './existingPost';
import { isTitleOnly } from './loadExistingPostContext';
import type { PostEditing } from './usePostEditing';

export function PostEditFields({ editing }: { editing: PostEditing }) {
  const { state, form, editable, edit, addsPrivate } = editing;
  const { paid } = state.post;
  const isOpen = editable && !isTitleOnly(state);
  return (
    <View style={styles.fields}>
      {isTitleOnly(state) && <Notice>当前仅可修改标题；免费预览、付费正文、价格及已有附件保持原样。</Notice>}
      <AndroidAuthoringField
        label="标题"
        placeholder="内容标题"
        maxLength={MAX_TITLE}
        value={form.title}
        editable={editable}
        onChangeText={(title) => edit({ title })}
        testID="post-edit-title"
      />
      <AndroidAuthoringField
        label={paid ? '免费预览' : '正文'}
        placeholder="免费预览内容"
        multiline
        maxLength={MAX_BODY}
        value={form.body}
        editable={isOpen}
        onChangeText={(body) => edit({ body })}
        testID="post-edit-body"
      />
      {paid && (
        <>
          <AndroidAuthoringField
            label="付费正文"
            placeholder="仅向获准读者展示"
            multiline
            maxLength={MAX_BODY}
            value={form.paidBody}
            editable={isOpen}
            onChangeText={(paidBody) => edit({ paidBody })}
            testID="post-edit-paid-body"
          />
          <AndroidAuthoringField
            label="解锁价格（元）"
            placeholder="0.01–1000"
            keyboardType="decimal-pad"
            value={form.price}
            editable={isOpen}
            onChangeText={(price) => edit({ price })}
            testID="post-edit-price"
          />
        </>
      )}
      <HeldAttachments editing={editing} disabled={!isOpen || state.post.publishedAt !== null} />
      {state.canUploadPrivate && (
        <View>
          <Checkbox
            label="添加本机就绪私有附件"
            mark="box"
            checked={addsPrivate}
            disabled={!editable}
            onChange={editing.setAddsPrivate}
          />
          {addsPrivate && <AndroidPaidAttachmentUploads value={editing.uploads} disabled={!editable} />}
        </View>
      )}
    </View>
  );
}

function HeldAttachments({ editing, disabled }: { editing: PostEditing; disabled: boolean }) {
  const { publicAttachments, privateAttachments } = editing.state.post;
  const { attachmentIds } = editing.form;
  const rows = [
    ...publicAttachments.map((file) => ({ ...file, audience: '免费预览' })),
    ...privateAttachments.map((file) => ({ ...file, audience: '私有' })),
  ];
  if (rows.length === 0) return null;
  const tick = (id: string, isTicked: boolean) =>
    editing.edit({
      attachmentIds: isTicked ? [...attachmentIds, id] : attachmentIds.filter((one) => one !== id),
    });

  return (
    <View>
      <AndroidSectionHeading>已有附件</AndroidSectionHeading>
      {rows.map(({ id, fileName, audience }) => (
        <Checkbox
          key={id}
          label={`${audience} · ${fileName}`}
          spokenLabel={`${audience}附件 ${fileName}`}
          mark="box"
          checked={attachmentIds.includes(id)}
          disabled={disabled}
          onChange={(isTicked) => tick(id, isTicked)}
        />
      ))}
      <Notice>取消勾选只改变本次编辑，保存后才会解除关联，不删除文件。</Notice>
    </View>
  );
}

const styles = StyleSheet.create({ fields: { gap: 8, marginTop: 16 } });
