import { Card, Field, Notice, RadioGroup, SectionTitle, TextLine } from '../../ui/widgets';
import { AndroidCommunityImageField } from './AndroidCommunityImageField';
import { type CommunitySettingsDraft, JOIN_MODES, POSTING_POLICIES } from './communitySettingsDraft';
import { SETTING_LABELS, settingText } from './settingsTexts';
import type { SettingsEditor } from './useSettingsEditor';

interface FieldsProps {
  token: string;
  draft: CommunitySettingsDraft;
  editor: SettingsEditor;
}

export function SettingsFields({ token, draft, editor: { editable, edit } }: FieldsProps) {
  const textField = (
    field: 'name' | 'description' | 'joinAgreement',
    placeholder: string,
    maxLength: number,
  ) => (
    <>
      <TextLine kind="label">{SETTING_LABELS[field]}</TextLine>
      <Field
        aria-label={SETTING_LABELS[field]}
        placeholder={placeholder}
        maxLength={maxLength}
        multiline={field !== 'name'}
        editable={editable}
        value={draft[field]}
        onChangeText={(text) => edit({ [field]: text })}
      />
    </>
  );
  const disabled = !editable;
  return (
    <>
      <SectionTitle>基础资料</SectionTitle>
      {textField('name', '社群名称（2至100字）', 100)}
      {textField('description', '介绍社群内容与规则', 2000)}

      <SectionTitle>社群图片</SectionTitle>
      <AndroidCommunityImageField
        kind="avatar"
        token={token}
        value={draft.avatarUrl}
        disabled={disabled}
        onChange={(avatarUrl) => edit({ avatarUrl })}
      />
      <AndroidCommunityImageField
        kind="cover"
        token={token}
        value={draft.coverUrl}
        disabled={disabled}
        onChange={(coverUrl) => edit({ coverUrl })}
      />
      <TextLine kind="hint">图片修改保存后生效；相册上传尚未开放。</TextLine>

      <SectionTitle>加入与发布规则</SectionTitle>
      <RadioGroup
        name="加入方式"
        labels={JOIN_MODES}
        selected={draft.joinMode}
        disabled={disabled}
        onSelect={(joinMode) => edit({ joinMode })}
      />
      {textField('joinAgreement', '加入协议（可留空）', 10_000)}
      <TextLine kind="label">内容栏目</TextLine>
      <Field
        aria-label="内容栏目"
        placeholder="每行一个栏目，共1至8个；每项2至20字"
        multiline
        editable={editable}
        value={draft.contentColumns.join('\n')}
        onChangeText={(text) => edit({ contentColumns: text.split(/\r?\n/) })}
      />
      <RadioGroup
        name="发布范围"
        labels={POSTING_POLICIES}
        selected={draft.postingPolicy}
        disabled={disabled}
        onSelect={(postingPolicy) => edit({ postingPolicy })}
      />
    </>
  );
}

export function SettingsPreview({ draft }: { draft: CommunitySettingsDraft }) {
  return (
    <Card style={{ marginTop: 12 }}>
      <TextLine kind="title">{draft.name}</TextLine>
      <TextLine>{draft.description}</TextLine>
      <TextLine kind="hint">加入协议：{settingText(draft, 'joinAgreement')}</TextLine>
      <TextLine kind="hint">栏目：{settingText(draft, 'contentColumns')}</TextLine>
      <Notice>仅本机预览，未保存到社群。</Notice>
    </Card>
  );
}
