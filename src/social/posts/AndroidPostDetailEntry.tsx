import { isStorageId, isUuidText } from '../../core/ids';
import type { AccessContext } from '../../navigation/access';
import type { Navigate } from '../../navigation/routes';
import { OpaqueRenderScope } from '../../navigation/useOpaqueRenderKey';
import { Button, Notice, Screen } from '../../ui/widgets';
import { useAndroidReaderComments } from '../comments/reader/useAndroidReaderComments';
import { usePaidContent } from '../paid/usePaidContent';
import { PostDetailScreen } from './PostDetailAndroid';

export interface AndroidPostDetailEntryProps {
  accountId: string;
  token: string;
  /** As the route has it, so it can be anything. */
  postId: string;
  navigate: Navigate;
  access?: AccessContext | null;
  /** Whether money may move now. */
  paidContentEnabled?: boolean;
  /** Shows the comments in numbered pages. The shell never asks for it. */
  readerCommentsEnabled?: boolean;
}

/** Opens a post, anew for each account, session and post. */
export function AndroidPostDetailEntry(props: AndroidPostDetailEntryProps) {
  const { accountId, token, postId, navigate } = props;
  if (!isUuidText(postId) || !isStorageId(accountId)) {
    return (
      <Screen>
        <Notice danger>暂时无法打开内容，请返回列表重试。</Notice>
        <Button title="返回广场" onPress={() => navigate('plaza')} />
      </Screen>
    );
  }
  return (
    <OpaqueRenderScope identity={JSON.stringify([accountId, token, postId])}>
      <ScopedPost {...props} />
    </OpaqueRenderScope>
  );
}

function ScopedPost({ access = null, paidContentEnabled = false, ...props }: AndroidPostDetailEntryProps) {
  const { accountId, token, postId, navigate, readerCommentsEnabled: enabled } = props;
  const readerComments = useAndroidReaderComments({ accountId, token, postId, enabled });
  const renderPaidContent = usePaidContent({ ...props, paidContentEnabled });
  return (
    <PostDetailScreen
      token={token}
      postId={postId}
      navigate={navigate}
      access={access}
      paidContentEnabled={paidContentEnabled}
      androidReaderComments={enabled ? readerComments : undefined}
      renderPaidContent={renderPaidContent}
    />
  );
}
