/*
 * Decides whether the finance workspace may open for a community and either mounts it or shows the
 * reason against it. The community comes from the props or, failing that, from the access context.
 * The right is checked first and the scope after it, and both outcomes share one header that leads
 * back to management.
 */
import { API_URL } from '../../../core/api';
import { refusalOr } from '../../../core/messages/refusalOr';
import { type AccessContext, androidBusinessPermission } from '../../../navigation/access';
import type { Navigate } from '../../../navigation/routes';
import { useOpaqueRenderKey } from '../../../navigation/useOpaqueRenderKey';
import { AndroidSubpageHeader } from '../../../ui/pageChrome';
import { Notice, Screen } from '../../../ui/widgets';
import { merchantScope } from '../../merchantScope';
import { type MerchantOperationsPorts, NO_FINANCE_RIGHT } from '../operationsContext';
import { MerchantWorkspace } from './MerchantWorkspace';
import { type MerchantMode, MODES } from './panes';

interface MerchantOperationsProps {
  accountId: string;
  token: string;
  access: AccessContext | null;
  /** The current community, when it's left out. */
  communityId?: string | null;
  mode: MerchantMode;
  navigate: Navigate;
  ports?: MerchantOperationsPorts;
}

/** Why the workspace can't open; null when it can. */
function obstacleFor(
  { access, accountId, ports }: MerchantOperationsProps,
  communityId: string,
): string | null {
  if (!androidBusinessPermission(access, accountId, communityId, ['finance.manage'])) return NO_FINANCE_RIGHT;
  try {
    // Called only for the error it throws on a scope it can't accept; the result isn't used.
    merchantScope(ports ?? { accountId, communityId, apiUrl: API_URL });
    return null;
  } catch (error) {
    return refusalOr(error, NO_FINANCE_RIGHT);
  }
}

/** A community's finances, refunds, invoices and service fees, for those who manage its money. */
export function AndroidMerchantOperationsScreen(props: MerchantOperationsProps) {
  const { accountId, token, access, mode, navigate, ports } = props;
  const communityId = props.communityId ?? access?.currentCommunity?.communityId;
  // Another account, token, community, mode or context version gives another key, so the workspace
  // starts afresh instead of carrying over state. The hook stays above the early return because
  // hooks must run in the same order at each render.
  const key = useOpaqueRenderKey(
    JSON.stringify([accountId, token, communityId, mode, access?.contextVersion]),
  );
  const header = (
    <AndroidSubpageHeader
      title={MODES[mode].title}
      backLabel="返回社群管理"
      onBack={() => navigate('management', communityId)}
    />
  );

  const obstacle = obstacleFor(props, communityId ?? '');
  // Without a community the check above ran on an empty id. The second condition keeps the
  // workspace closed even if that check found no obstacle.
  if (obstacle || !communityId) {
    return (
      <Screen androidCompact>
        {header}
        <Notice danger>{obstacle}</Notice>
      </Screen>
    );
  }
  return <MerchantWorkspace key={key} {...{ accountId, token, communityId, mode, ports, header }} />;
}
