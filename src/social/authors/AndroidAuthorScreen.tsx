import { isUuidText } from '../../core/ids';
import type { Navigate } from '../../navigation/routes';
import { OpaqueRenderScope } from '../../navigation/useOpaqueRenderKey';
import { Button, Header, Notice, Screen } from '../../ui/widgets';
import { AuthorScreen } from './AuthorScreen';

export interface AndroidAuthorScreenProps {
  accountId: string;
  token: string;
  /** As the route has it, so it can be anything. */
  authorId: string;
  navigate: Navigate;
}

/** Opens an author's page, anew for each account, session and author. */
export function AndroidAuthorScreen({ accountId, token, authorId, navigate }: AndroidAuthorScreenProps) {
  if (!isUuidText(authorId)) {
    return (
      <Screen androidCompact>
        <Header eyebrow="PUBLIC PROFILE" title="作者资料" />
        <Notice>暂时无法打开作者资料，请返回后重试</Notice>
        <Button title="返回" variant="light" onPress={() => navigate('plaza')} />
      </Screen>
    );
  }
  return (
    <OpaqueRenderScope identity={JSON.stringify([accountId, token, authorId])}>
      <AuthorScreen token={token} authorId={authorId} navigate={navigate} />
    </OpaqueRenderScope>
  );
}
