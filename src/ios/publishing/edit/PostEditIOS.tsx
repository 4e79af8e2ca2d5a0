import { OpaqueRenderScope } from '../../../navigation/useOpaqueRenderKey';
import { Button, Card, Header, Notice, Outcome, Screen, SpacedButton } from '../../../ui/widgets';
import { LabelledField } from '../../forms/LabelledField';
import { NO_EDIT_RIGHT, type PostEditProps, usePostEdit } from './usePostEdit';

/** Changes the title and the text of a post, and publishes a draft. Of a paid post that is its free preview. */
export function PostEditIOS(props: PostEditProps) {
  return (
    <OpaqueRenderScope identity={JSON.stringify([props.accountId, props.token, props.postId])}>
      <PostEditor {...props} />
    </OpaqueRenderScope>
  );
}

function PostEditor(props: PostEditProps) {
  const { post, title, body, message, mayEdit, unconfirmed, saving, edit, save, confirmSave } =
    usePostEdit(props);
  const leave = () => props.navigate('myContent');
  if (post && !mayEdit) {
    return (
      <Screen>
        <Header eyebrow="CONTENT EDITOR" title="编辑内容" />
        <Notice>{NO_EDIT_RIGHT}</Notice>
        <Button title="返回我的内容" onPress={leave} />
      </Screen>
    );
  }

  const isDraft = post?.status === 'draft';
  const editable = mayEdit && !saving && !unconfirmed;
  const disabled = !editable || body.trim() === '';
  return (
    <Screen>
      <Header
        eyebrow="CONTENT EDITOR"
        title={isDraft ? '继续编辑草稿' : '编辑内容'}
        action={<Button title="返回" variant="light" onPress={leave} />}
      />
      {message !== '' && <Outcome>{message}</Outcome>}
      {unconfirmed && (
        <SpacedButton title="查询保存结果" disabled={saving} onPress={() => void confirmSave(unconfirmed)} />
      )}
      <Card>
        <LabelledField
          label="标题"
          testID="post-edit-title"
          placeholder="内容标题"
          maxLength={200}
          editable={editable}
          value={title}
          onChangeText={(text) => edit({ title: text })}
        />
        <LabelledField
          label={post?.paidContent ? '免费预览' : '正文'}
          testID="post-edit-body"
          placeholder="写下真实、有价值的内容"
          multiline
          maxLength={50_000}
          editable={editable}
          value={body}
          onChangeText={(text) => edit({ body: text })}
          style={{ minHeight: 220, textAlignVertical: 'top' }}
        />
        <Button
          title={saving ? '保存中…' : '保存修改'}
          testID="post-edit-save"
          disabled={disabled}
          onPress={() => void save(false)}
        />
        {isDraft && (
          <Button
            title="保存并发布"
            testID="post-edit-publish"
            variant="gold"
            disabled={disabled}
            onPress={() => void save(true)}
          />
        )}
      </Card>
    </Screen>
  );
}
