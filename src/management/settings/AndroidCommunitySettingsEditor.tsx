import { isUuidText } from '../../core/ids';
import { labelFor } from '../../core/labels';
import { useOpaqueRenderKey } from '../../navigation/useOpaqueRenderKey';
import { Button, Header, Notice, Outcome, Screen } from '../../ui/widgets';
import { AdmissionFields } from './AdmissionFields';
import { SettingsComparison } from './SettingsComparison';
import { SettingsFields, SettingsPreview } from './SettingsFields';
import { useSettingsEditor } from './useSettingsEditor';

interface EditorProps {
  token: string;
  communityId: string;
  onBack: () => void;
  onMembers?: () => void;
  onAudit?: () => void;
  /** False for a server that can't keep one save from overwriting another: nothing is saved then. */
  conditionalSaveEnabled?: boolean;
}

const STATE_NOTICES = {
  pending: '上次保存尚未确认，输入已保留；请先核对保存结果。',
  unsupported: '当前服务暂不支持防覆盖保存，内容已保留，不会提交。',
  conflict: '社群设置已被修改。请比较原设置、最新设置和您的草稿，再决定是否继续。',
};
const RELOAD_TITLES = { pending: '核对上次保存', conflict: '重新核对最新设置' };

export function AndroidCommunitySettingsEditor(props: EditorProps) {
  const { token, communityId, conditionalSaveEnabled = true } = props;
  const key = useOpaqueRenderKey(`${token}:${communityId}:${conditionalSaveEnabled}`);
  if (isUuidText(communityId)) return <Editor key={key} {...props} />;
  return (
    <Screen>
      <Notice danger>暂时无法打开社群设置，请返回重试。</Notice>
      <Button title="返回社群管理" onPress={props.onBack} />
    </Screen>
  );
}

function Editor({
  token,
  communityId,
  onBack,
  onMembers,
  onAudit,
  conditionalSaveEnabled = true,
}: EditorProps) {
  const editor = useSettingsEditor(token, communityId, conditionalSaveEnabled);
  const { form, preview, busy, message } = editor;
  const stateNotice = labelFor(STATE_NOTICES, form?.state, '');
  const button = (title: string, act: () => unknown) => (
    <Button title={title} variant="light" disabled={busy} onPress={() => void act()} />
  );
  return (
    <Screen>
      <Header
        eyebrow="COMMUNITY SETTINGS"
        title="社群资料与规则"
        action={button('返回社群管理', () => editor.leave(onBack))}
      />
      {onAudit && button('经营审计', () => editor.leave(onAudit))}
      {message !== '' && <Outcome danger={editor.failed}>{message}</Outcome>}
      {editor.hasReturned && <Notice>已返回页面，保存时会重新核对权限与最新设置。</Notice>}
      {stateNotice !== '' && <Notice>{stateNotice}</Notice>}
      {button(labelFor(RELOAD_TITLES, form?.state, '重新加载设置'), editor.reload)}
      {form?.comparisonSnapshot && (
        <SettingsComparison
          original={form.snapshot}
          latest={form.comparisonSnapshot}
          draft={form.draft}
          disabled={busy}
          onAccept={() => void editor.acceptComparison()}
        />
      )}
      {form && (
        <>
          {button(preview ? '返回编辑' : '预览修改', editor.togglePreview)}
          {preview ? (
            <SettingsPreview draft={form.draft} />
          ) : (
            <SettingsFields token={token} draft={form.draft} editor={editor} />
          )}
          <AdmissionFields form={form} editor={editor} conditionalSaveEnabled={conditionalSaveEnabled} />
          <Button title="保存社群设置" disabled={!editor.canSave} onPress={() => void editor.save()} />
        </>
      )}
      {onMembers && button('成员与权限', () => editor.leave(onMembers))}
    </Screen>
  );
}
