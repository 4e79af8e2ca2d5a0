import { useState } from 'react';

import { isUuidText } from '../../core/ids';
import { useOpaqueRenderKey } from '../../navigation/useOpaqueRenderKey';
import {
  AndroidScrollMemoryContext,
  type ScrollOffsets,
} from '../../ui/scrollMemory/AndroidScrollMemoryContext';
import { Button, ButtonRow, Header, Notice, Outcome, Screen } from '../../ui/widgets';
import { AndroidDataExportControl } from '../export/AndroidDataExportControl';
import { AndroidCommunityInvitation } from './invitation/AndroidCommunityInvitation';
import { MemberList } from './MemberList';
import { MemberProfile } from './MemberProfile';
import { MemberSearch } from './MemberSearch';
import { type MembersScope, useMembers } from './useMembers';

interface MembersProps extends MembersScope {
  managementMode?: 'members' | 'permissions';
  onJoinApplications?: () => void;
  onMemberRecords?: () => void;
}

export function AndroidCommunityMembers(props: MembersProps) {
  const key = useOpaqueRenderKey(`${props.token}:${props.communityId}`);
  const [offsets] = useState<ScrollOffsets>(() => new Map());
  if (isUuidText(props.communityId)) {
    return (
      <AndroidScrollMemoryContext value={offsets}>
        <MembersScreen key={key} {...props} />
      </AndroidScrollMemoryContext>
    );
  }
  return (
    <Screen>
      <Notice danger>暂时无法打开成员列表，请返回重试。</Notice>
      <Button title="返回社群设置" onPress={props.onBack} />
    </Screen>
  );
}

function MembersScreen(props: MembersProps) {
  const { token, communityId, managementMode, onJoinApplications, onMemberRecords } = props;
  const members = useMembers(props);
  const { actorId, profile, busy, message } = members;
  const button = (title: string, onPress: () => void) => (
    <Button title={title} variant="light" disabled={busy} onPress={onPress} />
  );
  const header = (title: string, backTitle: string) => (
    <Header eyebrow="COMMUNITY MEMBERS" title={title} action={button(backTitle, () => void members.back())} />
  );
  const statusLine = message !== '' && <Outcome danger={members.failed}>{message}</Outcome>;

  // With a key of its own, a profile begins at its top. The list comes back at its old place.
  if (profile) {
    return (
      <Screen key="profile">
        {header('成员资料', '返回成员列表')}
        {statusLine}
        <MemberProfile profile={profile} members={members} />
      </Screen>
    );
  }
  const isAboutPermissions = managementMode === 'permissions';
  return (
    <Screen key="list" androidScrollKey={communityId}>
      {header(isAboutPermissions ? '权限管理' : '成员管理', managementMode ? '返回社群管理' : '返回社群设置')}
      {actorId && (
        <AndroidCommunityInvitation
          accountId={actorId}
          token={token}
          communityId={communityId}
          disabled={busy}
          onAccessDenied={members.loseAccess}
        />
      )}
      {(onJoinApplications || onMemberRecords) && (
        <ButtonRow>
          {onJoinApplications && button('入群申请', onJoinApplications)}
          {onMemberRecords && button('成员操作记录', onMemberRecords)}
        </ButtonRow>
      )}
      {isAboutPermissions && <Notice>选择成员查看其身份与权限；仅按当前账号获准的范围调整。</Notice>}
      {statusLine}
      <MemberSearch members={members} />
      <MemberList members={members} />
      <AndroidDataExportControl accountId={actorId} token={token} target={{ kind: 'members', communityId }} />
    </Screen>
  );
}
