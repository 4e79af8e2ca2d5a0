import { memo, useDeferredValue, useState } from 'react';
import { StyleSheet, Text } from 'react-native';

import { useViewState } from '../../../core/useController';
import { useAndroidLocalBack } from '../../../navigation/useAndroidLocalBack';
import { useAndroidPendingChanges } from '../../../navigation/useAndroidPendingChanges';
import { useOpaqueRenderKey } from '../../../navigation/useOpaqueRenderKey';
import { AndroidAuthoringField, AndroidSubpageHeader } from '../../../ui/pageChrome';
import { Button, ButtonRow, Card, Notice, Outcome, Screen, SectionTitle } from '../../../ui/widgets';
import { useManageStyles } from '../useManageStyles';
import type { RecapLoad } from './createActivityRecapAuthor';
import { MEDIA_LABELS, RecapMediaFields } from './RecapMediaFields';
import { EMPTY_MEDIA, RECAP_LIMITS } from './recapPayload';
import {
  PICTURE_ADDED,
  type RecapEditor,
  type RecapEditorProps,
  type RecapOutline,
  useRecapEditor,
} from './useRecapEditor';

/** Where an organiser writes what an activity was like. It stands in the place of the page that opened it. */
export function AndroidActivityRecapEditor(props: RecapEditorProps) {
  const { accountId, token, communityId, activityId } = props;
  const key = useOpaqueRenderKey([accountId, token, communityId, activityId].join(':'));
  return <AndroidActivityRecapForm key={key} {...props} />;
}

function AndroidActivityRecapForm(props: RecapEditorProps) {
  const editor = useRecapEditor(props);
  const { editing, busy, message } = editor;
  useAndroidLocalBack('manageActivities', true, editor.back);
  useAndroidPendingChanges('manageActivities', editor.dirty, editor.discard, busy);

  return (
    <Screen>
      <AndroidSubpageHeader title="编辑活动回顾" backLabel="返回活动管理" onBack={editor.back} />
      {message !== '' && (
        <Outcome inPlace={message === PICTURE_ADDED} danger={editor.failed}>
          {message}
        </Outcome>
      )}
      <Button title="重新核对回顾" variant="light" disabled={busy} onPress={editor.reload} />
      {editing ? (
        <RecapFields editor={editor} loaded={editing.loaded} form={editing.form} />
      ) : (
        <Notice>{busy ? '正在读取活动回顾…' : '回顾尚未加载'}</Notice>
      )}
    </Screen>
  );
}

interface RecapFieldsProps {
  editor: RecapEditor;
  loaded: RecapLoad;
  form: RecapOutline;
}

function RecapFields({ editor, loaded: { activity, canPublish }, form }: RecapFieldsProps) {
  const { busy, edit } = editor;
  const [showsPreview, setShowsPreview] = useState(false);
  const takesMedia = !busy && form.media.length < RECAP_LIMITS.media;
  return (
    <>
      <Notice>{`${activity.title} · ${form.status === 'published' ? '已发布回顾' : '回顾草稿'}`}</Notice>
      <Card>
        <AndroidAuthoringField
          label="回顾标题"
          maxLength={RECAP_LIMITS.title}
          value={form.title}
          editable={!busy}
          onChangeText={(title) => edit(() => ({ title }))}
        />
        <BodyField text={editor.text} busy={busy} writeBody={editor.writeBody} />
      </Card>
      <SectionTitle>{`回顾媒体（${form.media.length}/${RECAP_LIMITS.media}）`}</SectionTitle>
      <Notice>使用平台图片或ZTVPlayer视频地址；保存前由服务器再次核验。</Notice>
      {form.media.map((item, index) => (
        <RecapMediaFields key={index} count={form.media.length} {...{ item, index, edit }} disabled={busy} />
      ))}
      <Button
        title="添加回顾媒体"
        variant="light"
        disabled={!takesMedia}
        onPress={() => edit(({ media }) => ({ media: [...media, EMPTY_MEDIA] }))}
      />
      <Button title="从相册上传回顾图片" variant="light" disabled={!takesMedia} onPress={editor.addPicture} />
      <Button
        title={showsPreview ? '收起回顾预览' : '预览回顾'}
        variant="light"
        onPress={() => setShowsPreview(!showsPreview)}
      />
      {showsPreview && <RecapPreview editor={editor} form={form} />}
      <ButtonRow>
        <Button
          title="保存回顾草稿"
          disabled={busy || activity.status === 'cancelled'}
          onPress={editor.saveDraft}
        />
        <Button title="公开发布回顾" variant="gold" disabled={busy || !canPublish} onPress={editor.publish} />
      </ButtonRow>
    </>
  );
}

const BodyField = memo(function BodyField(props: Pick<RecapEditor, 'text' | 'busy' | 'writeBody'>) {
  const { body } = useViewState(props.text);
  return (
    <AndroidAuthoringField
      label="回顾正文"
      multiline
      maxLength={RECAP_LIMITS.body}
      style={sizes.body}
      value={body}
      editable={!props.busy}
      onChangeText={props.writeBody}
    />
  );
});

/** Laying out the whole text takes long, so a key shows in its field first. */
const PreviewBody = memo(function PreviewBody({ text }: Pick<RecapEditor, 'text'>) {
  const body = useDeferredValue(useViewState(text).body);
  return <Text style={useManageStyles().line}>{body}</Text>;
});

function RecapPreview({ editor, form: { title, media } }: Omit<RecapFieldsProps, 'loaded'>) {
  const styles = useManageStyles();
  return (
    <Card style={styles.spaced}>
      <Text style={styles.title}>{title}</Text>
      <PreviewBody text={editor.text} />
      {media.map(({ type, caption }, index) => (
        <Text key={index} style={styles.note}>{`${MEDIA_LABELS[type]} · ${caption || '未填写说明'}`}</Text>
      ))}
    </Card>
  );
}

// A long text scrolls inside its field, so that the buttons stay within reach.
const sizes = StyleSheet.create({ body: { height: 280 } });
