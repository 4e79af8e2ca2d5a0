import { AndroidPublicCatalogScreen } from '../../courses/catalogue/AndroidPublicCatalogScreen';
import type { Navigate } from '../../navigation/routes';
import { OpaqueRenderScope } from '../../navigation/useOpaqueRenderKey';
import { FreeActivity } from './FreeActivity';

export interface AndroidActivitiesProps {
  accountId: string;
  token: string;
  activityId?: string;
  navigate: Navigate;
}

/** The page of one activity, or without one the catalogue of all. */
export function AndroidActivitiesScreen({ activityId, ...member }: AndroidActivitiesProps) {
  if (!activityId) return <AndroidPublicCatalogScreen {...member} kind="activities" />;
  // A link may spell the id in upper case, and registrations and stored records never do.
  const id = activityId.toLowerCase();
  return (
    <OpaqueRenderScope identity={JSON.stringify([member.accountId, member.token, id])}>
      <FreeActivity {...member} activityId={id} />
    </OpaqueRenderScope>
  );
}
