import { useState } from 'react';

import { useOpaqueRenderKey } from '../../navigation/useOpaqueRenderKey';
import { AndroidCommunityMembers } from '../members/AndroidCommunityMembers';
import { type AcceptancePageProps, CommunitySettingsAndroid } from './acceptance/CommunitySettingsAndroid';
import { AndroidCommunitySettingsEditor } from './AndroidCommunitySettingsEditor';

interface RouteProps extends AcceptancePageProps {
  membersOnly?: boolean;
}

/** The routes of a community's settings and of its members. */
export function CommunitySettingsScreen(props: RouteProps) {
  const { token, communityId, membersOnly } = props;
  const key = useOpaqueRenderKey(`${token}:${communityId}:${membersOnly ? 'members' : 'settings'}`);
  return <ChosenScreen key={key} {...props} />;
}

function ChosenScreen(props: RouteProps) {
  const { token, communityId, navigate } = props;
  const [showsMembers, setShowsMembers] = useState(false);
  const toManagement = () => navigate('management', communityId);
  const members = { token, communityId, navigate };

  if (props.acceptanceSandbox) return <CommunitySettingsAndroid {...props} />;
  if (props.membersOnly) {
    return (
      <AndroidCommunityMembers
        {...members}
        route="communityMembers"
        managementMode="members"
        onBack={toManagement}
      />
    );
  }
  if (showsMembers) return <AndroidCommunityMembers {...members} onBack={() => setShowsMembers(false)} />;
  return (
    <AndroidCommunitySettingsEditor
      token={token}
      communityId={communityId}
      onBack={toManagement}
      onMembers={props.canReadMemberRecords ? () => setShowsMembers(true) : undefined}
    />
  );
}
