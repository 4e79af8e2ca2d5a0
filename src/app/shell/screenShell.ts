import type { ShellOperations } from '../createShell';
import type { Shell } from '../screens/screenArguments';
import type { Session, SessionState } from '../session/createSession';

/** The state of a session that's in. */
export type SignedInState = SessionState & { token: string; user: NonNullable<SessionState['user']> };

/**
 * What the shell gives its screens. A screen that answers late, when its session is over, moves nothing in
 * the next one.
 */
export function screenShell(
  session: Session,
  operations: ShellOperations,
  { token, user, access }: SignedInState,
  commerceAvailable: boolean,
): Shell {
  const { community } = session;
  const isIn = () => session.getSnapshot().token === token;
  return {
    accountId: user.id,
    token,
    user,
    access,
    commerceAvailable,
    navigate: (screen, entityId) => {
      if (isIn()) operations.navigate(screen, entityId);
    },
    plainNavigate: (screen, entityId) => {
      if (isIn()) operations.plainNavigate(screen, entityId);
    },
    onSelectCommunity: async (id) => isIn() && community.selectCommunity(id),
    onRefreshAccess: async (id) => (isIn() ? community.refreshAccessContext(id) : null),
    onOpenManagement: () => {
      if (isIn()) operations.openManagement();
    },
    onManageCommunity: (id) => {
      if (isIn()) void operations.manageCommunity(id);
    },
    onUserUpdated: (next) => {
      if (isIn()) session.updateUser(next);
    },
    onLogout: async () => {
      if (isIn()) await session.logout();
    },
  };
}
