import { OpaqueRenderScope } from '../../../navigation/useOpaqueRenderKey';
import { Button, Card, Header, Notice, Outcome, Screen } from '../../../ui/widgets';
import { LightButton } from '../../forms/LightButton';
import { Notices } from '../../forms/Notices';
import { activityDraftCasEnabled } from './conditionalUpdate';
import { ActivityFields } from './form/ActivityFields';
import { EditorActionBar } from './form/EditorActionBar';
import { EditorPreview } from './form/EditorPreview';
import { mayQueryOriginal } from './session/createActivity';
import { policyMessage } from './session/editorState';
import { type IOSActivityEditorProps, useActivityEditor } from './useActivityEditor';

export function IOSActivityEditor(props: IOSActivityEditorProps) {
  const { accountId, communityId } = props.context;
  return (
    <OpaqueRenderScope identity={JSON.stringify([accountId, communityId, props.activityId])}>
      <ActivityForm {...props} />
    </OpaqueRenderScope>
  );
}

function ActivityForm(props: IOSActivityEditorProps) {
  const editor = useActivityEditor(props);
  const { state, actions, store, busy } = editor;
  const { savedId, formOpen, editRecord, authorRecord, editableRecord } = state;
  const scopeKey = `${props.context.accountId}:${savedId}:${props.contextVersion}`;
  const mayInspect = savedId !== '' && (activityDraftCasEnabled() || Boolean(editRecord?.pending));
  const notices = [
    '草稿可编辑完整票种和报名字段；已发布活动请通过经营页变更安排。价格仅是活动设置，不在此发起支付。',
    editableRecord?.value && !store.ownEditable(editableRecord)
      ? '已保存的活动草稿属于其他社群、活动或简表，请回到原编辑页面恢复，或填写后确认覆盖。'
      : '',
    policyMessage(state),
  ];

  return (
    <Screen>
      <Header
        eyebrow="ACTIVITY EDITOR"
        title={savedId ? '编辑活动' : '创建活动'}
        action={
          <Button title="返回活动列表" variant="light" disabled={editor.pending} onPress={actions.exit} />
        }
      />
      {state.message !== '' && <Outcome>{state.message}</Outcome>}
      <Notices texts={notices} />
      {mayInspect && <LightButton title="查看最新活动资料" disabled={busy} onPress={actions.showLatest} />}
      {mayInspect && state.unconfirmed && state.lastWrite && (
        <LightButton title="查询上次保存或发布结果" disabled={busy} onPress={actions.settleLastWrite} />
      )}
      {editRecord && !editRecord.discarded && (
        <Card>
          <Notice>
            {editRecord.pending
              ? '有一笔活动提交仍待核对。已保留本机内容，查看到相同资料不代表原请求已完成，请勿重复提交。'
              : '本机保留了一份未提交编辑。恢复前会重新核对活动资料，不会自动覆盖服务器更新。'}
          </Notice>
        </Card>
      )}
      {!savedId && !formOpen && (
        <LightButton title="重新读取本机活动草稿" disabled={busy} onPress={actions.restore} />
      )}
      {authorRecord?.pending && (
        <LightButton
          title="查询原活动创建记录"
          disabled={busy || !mayQueryOriginal(state)}
          onPress={actions.queryOriginal}
        />
      )}
      {authorRecord?.resolvedId && (
        <LightButton title="新建另一场活动" disabled={busy} onPress={actions.startAnother} />
      )}
      {savedId ? (
        <LightButton title="重新读取活动" disabled={editor.waits} onPress={actions.reload} />
      ) : (
        <Notice>先保存未发布活动草稿，再确认发布；创建暂未开放时仍可保留本机草稿和预览。</Notice>
      )}
      {formOpen && (
        <>
          <ActivityFields editor={editor} scopeKey={scopeKey} />
          <EditorActionBar editor={editor} scopeKey={scopeKey} />
        </>
      )}
      {state.preview && <EditorPreview {...state.preview} onClose={actions.closePreview} />}
    </Screen>
  );
}
