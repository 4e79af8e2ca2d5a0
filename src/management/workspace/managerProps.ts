import type { AccessContext } from '../../navigation/access';
import type { ManagementTarget } from '../../navigation/managementTarget';
import type { Navigate } from '../../navigation/routes';

/** What the shell gives the workspace. */
export interface ManagerProps {
  accountId: string;
  token: string;
  access: AccessContext | null;
  navigate: Navigate;
  commerceFeaturesEnabled: boolean;
}

/** The same, once the access context has allowed the target. */
export interface AdmittedProps extends ManagerProps {
  access: AccessContext;
  target: ManagementTarget;
}

/** The ways through the workspace. */
export interface WorkspaceMoves {
  back: () => void;
  open: (place: Omit<ManagementTarget, 'communityId'>) => void;
  /** For the hosted screens: their way to `management` leads one step up. */
  nestedNavigate: Navigate;
}
