import { View } from 'react-native';

import type { AppScreen } from '../../../navigation/routes';
import { useOpaqueRenderKey } from '../../../navigation/useOpaqueRenderKey';
import { AndroidAuthoringPreview } from '../../../publishing/actions/AndroidAuthoringPreview';
import { AndroidEditorButton, AndroidSemanticText } from '../../../ui/pageChrome';
import { Card, Notice, Outcome, SectionTitle } from '../../../ui/widgets';
import { formStyles } from '../formStyles';
import { AndroidActivityPosterChooser } from '../poster/AndroidActivityPosterChooser';
import type { PosterContext } from '../poster/createPosterChooser';
import { type PanelReports, usePanelReports } from '../usePanelReports';
import type { ActivityDraft } from './activityDraft';
import { activityDraftPreview } from './activityDraftPreview';
import { AndroidActivityDraftFields } from './form/AndroidActivityDraftFields';
import type { ActivityDraftClient, ActivityEditView } from './saving/createAndroidActivityDraftClient';
import { type DraftEditor, useDraftEditor } from './useDraftEditor';

export interface AndroidActivityDraftEditorProps extends PanelReports {
  client: ActivityDraftClient;
  /** Another one throws the input away. Without it, every new client does. */
  editorKey?: string;
  ownerScreen?: AppScreen;
  /** Without it, the poster is typed as an address. */
  posterContext?: PosterContext;
}

const STATE_SENTENCES: Record<ActivityEditView['state'], string> = {
  ready: '已核对当前活动资料，保存与发布是两个独立操作。',
  saved: '草稿已保存并核对，尚未发布。',
  published: '活动已由服务器确认发布到社群。',
  current_state: '当前资料与上次操作一致，但未取得原操作回执；没有再次提交。',
  pending: '上次操作结果尚未确认，已保留填写；请核对原活动，不要重复提交。',
  conflict: '活动版本或编辑条件已变化，已保留填写；请比较最新内容后再决定。',
};

/** Edits, saves and publishes an activity that the server has as a draft. */
export function AndroidActivityDraftEditor(props: AndroidActivityDraftEditorProps) {
  return <Editor key={useOpaqueRenderKey(props.editorKey ?? props.client.scopeKey)} {...props} />;
}

function Editor(props: AndroidActivityDraftEditorProps) {
  const editor = useDraftEditor(props.client, props.ownerScreen ?? 'manageActivities');
  const { view, draft, busy } = editor;
  usePanelReports(props, editor.open, editor.close);
  if (!editor.open) return <AndroidEditorButton title="编辑活动草稿" variant="light" onPress={editor.show} />;

  const hasHistory = view?.snapshot.reason === 'registration_history';
  return (
    <Card style={formStyles.titledCard}>
      <View>
        <SectionTitle>编辑活动草稿</SectionTitle>
        {!editor.canWrite && <Notice>保存与发布暂未开放，可先核对资料和编辑预览；不会修改线上活动。</Notice>}
        {editor.message !== '' && <Outcome danger>{editor.message}</Outcome>}
        {view && <Outcome inPlace={busy}>{STATE_SENTENCES[view.state]}</Outcome>}
        {view && !view.snapshot.canSave && (
          <Notice>
            {hasHistory ? '已有报名历史，不能修改活动内容或票种。' : '当前活动状态不允许编辑。'}
          </Notice>
        )}
      </View>
      <AndroidEditorButton
        title={busy ? '正在核对活动' : '核对当前活动'}
        variant="light"
        disabled={editor.working}
        onPress={editor.check}
      />
      {view?.state === 'conflict' && draft && (
        <Comparison latest={view.snapshot.draft} typed={draft} onReload={() => editor.ask('reload')} />
      )}
      {draft && <Form {...props} editor={editor} draft={draft} />}
      <AndroidEditorButton title="关闭活动编辑" variant="light" disabled={busy} onPress={editor.close} />
    </Card>
  );
}

function Comparison(props: { latest: ActivityDraft; typed: ActivityDraft; onReload: () => void }) {
  const { latest, typed, onReload } = props;
  const tickets = latest.tickets.map(({ name, price, capacity }) => `${name} ¥${price} / ${capacity}名`);
  return (
    <Card style={formStyles.stack}>
      <AndroidSemanticText>最新标题：{latest.title}</AndroidSemanticText>
      <AndroidSemanticText>当前填写：{typed.title}</AndroidSemanticText>
      <AndroidSemanticText>最新票种：{tickets.join('；')}</AndroidSemanticText>
      <AndroidEditorButton title="使用最新内容并放弃本次填写" variant="light" onPress={onReload} />
    </Card>
  );
}

function Form(props: AndroidActivityDraftEditorProps & { editor: DraftEditor; draft: ActivityDraft }) {
  const { client, editorKey = client.scopeKey, posterContext, editor, draft } = props;
  const { editable, working, canWrite } = editor;
  const canSend = editable && !working && canWrite;
  const posterControl = posterContext && (
    <AndroidActivityPosterChooser
      {...posterContext}
      scopeKey={editorKey}
      value={draft.posterUrl}
      disabled={!editable || !canWrite}
      onChange={(posterUrl) => editor.edit({ posterUrl })}
      onBusy={editor.setPosterBusy}
    />
  );
  // While the activity is read again the form is only hidden, so that the chooser keeps its file.
  return (
    <View style={editor.view ? formStyles.stack : formStyles.hidden}>
      <AndroidActivityDraftFields
        draft={draft}
        editable={editable && !working}
        scopeKey={client.scopeKey}
        onChange={editor.edit}
        posterControl={posterControl}
      />
      <AndroidEditorButton title="保存活动草稿" disabled={!canSend} onPress={() => editor.ask('save')} />
      <AndroidAuthoringPreview
        kind="activity"
        scopeKey={`${client.scopeKey}:${editor.generation}`}
        disabled={working}
        {...activityDraftPreview(draft)}
      />
      <AndroidEditorButton
        title="发布已核对草稿"
        disabled={!canSend || editor.dirty}
        onPress={() => editor.ask('publish')}
      />
    </View>
  );
}
