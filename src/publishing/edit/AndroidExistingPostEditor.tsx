import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { useReading } from '../../core/useReading';
import type { Navigate } from '../../navigation/routes';
import { useAndroidLocalBack } from '../../navigation/useAndroidLocalBack';
import { useAndroidPendingChanges } from '../../navigation/useAndroidPendingChanges';
import { AndroidSubpageHeader } from '../../ui/pageChrome';
import { Button, Notice, Outcome, Screen } from '../../ui/widgets';
import { editedPostPreview } from './editedPostPreview';
import { type ExistingPostContext, loadExistingPostContext } from './loadExistingPostContext';
import { PostDraftPreview } from './PostDraftPreview';
import { PostEditFields } from './PostEditFields';
import { usePostEditing } from './usePostEditing';

export interface AndroidExistingPostEditorProps {
  token: string;
  postId: string;
  navigate: Navigate;
  /** Given by a list that shows the editor inside itself. */
  onBack?: () => void;
  /** Whose list that is, and of which community. */
  expectedScope?: { accountId: string; communityId: string };
  /** The list is being read again; meanwhile nothing can be edited, sent or left. */
  suspended?: boolean;
}

const backLabel = (isEmbedded: boolean) => (isEmbedded ? '返回内容记录' : '返回我的内容');

export function AndroidExistingPostEditor(props: AndroidExistingPostEditorProps) {
  const { token, postId, navigate, onBack, expectedScope } = props;
  const { accountId, communityId } = expectedScope ?? {};
  const { value, error, reload } = useReading([token, postId, accountId, communityId], {
    async read(signal) {
      const context = await loadExistingPostContext({
        token,
        postId,
        signal,
        request: apiRequest,
        isCurrent: () => !signal.aborted,
        onSessionExpired: notifySessionExpiredFromExternal,
      });
      if (expectedScope && (context.accountId !== accountId || context.post.communityId !== communityId)) {
        throw new Error('内容编辑权限或所在社群已变化，请返回列表');
      }
      return context;
    },
    failure: '内容加载失败',
  });
  if (value) return <LoadedEditor {...props} context={value} />;

  return (
    <Screen androidCompact>
      <AndroidSubpageHeader
        title="编辑内容"
        backLabel={backLabel(!!onBack)}
        onBack={onBack ?? (() => navigate('myContent'))}
      />
      <Notice danger={error !== ''}>{error || '正在读取原内容…'}</Notice>
      {error !== '' && <Button title="重新读取内容" onPress={reload} />}
    </Screen>
  );
}

function LoadedEditor(props: AndroidExistingPostEditorProps & { context: ExistingPostContext }) {
  const { token, navigate, onBack, suspended = false, context } = props;
  const editing = usePostEditing(context, token, suspended);
  const { state, form, uploads, addsPrivate, message, busy, editable, hasUnsavedEdits } = editing;
  const { post } = state;
  const isDraft = post.status === 'draft';
  const leave = onBack && (() => void editing.leave(onBack));
  useAndroidLocalBack('postEdit', !!leave, () => leave?.());
  useAndroidPendingChanges('postEdit', hasUnsavedEdits, editing.discard, editing.isBlocked);

  return (
    <Screen androidCompact>
      <AndroidSubpageHeader
        title={isDraft ? '继续编辑草稿' : '编辑内容'}
        backLabel={backLabel(!!onBack)}
        onBack={leave ?? (() => navigate('myContent'))}
      />
      {message !== '' && <Outcome danger={editing.failed}>{message}</Outcome>}
      <Button
        title={editing.pending ? '核对上次操作' : '重新加载内容'}
        variant="light"
        disabled={busy}
        onPress={() => void editing.reload()}
      />
      <PostEditFields editing={editing} />
      <Notice>保存修改不会自动发布。发布需要单独确认，原栏目及其他未编辑设置保持不变。</Notice>
      <Button
        title={busy ? '正在核对…' : '保存修改'}
        disabled={!editable || !hasUnsavedEdits || (addsPrivate && uploads.blocked)}
        onPress={() => void editing.save()}
        testID="post-edit-save"
      />
      <PostDraftPreview
        title={form.title}
        body={editedPostPreview(post, form, addsPrivate ? uploads.entries : [])}
        images={[]}
        scopeKey={`${context.accountId}:${token}:${post.id}`}
        disabled={busy || !editing.loaded}
      />
      {isDraft ? (
        <Button
          title="发布已保存草稿"
          disabled={!editable || hasUnsavedEdits || !state.canPublish}
          onPress={() => void editing.publish()}
          testID="post-edit-publish"
        />
      ) : (
        <Button
          title="查看内容"
          variant="light"
          disabled={busy}
          onPress={leave ?? (() => navigate('postDetail', post.id))}
        />
      )}
    </Screen>
  );
}
