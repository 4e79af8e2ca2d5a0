import { AndroidCommunityMembership } from '../membership/AndroidCommunityMembership';
import { CommunityAndroid, type CommunityHomeProps, type RenderMembership } from './CommunityAndroid';

export interface CommunityProps extends CommunityHomeProps {
  /** Has the shell read again what the member may do. */
  onMembershipChanged: () => Promise<void>;
}

/** The page of a community that a route names, with the way in and out. */
export function CommunityScreen({ onMembershipChanged, ...home }: CommunityProps) {
  const { accountId, token, onSelectCommunity } = home;
  const renderMembership: RenderMembership = (community, member, reload) => (
    <AndroidCommunityMembership
      accountId={accountId}
      token={token}
      community={community}
      member={member}
      onChanged={async (joined) => {
        if (joined) await onSelectCommunity(community.id);
        else await onMembershipChanged();
        await reload();
      }}
    />
  );
  return <CommunityAndroid renderMembership={renderMembership} {...home} />;
}
