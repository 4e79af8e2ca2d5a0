import { useState } from 'react';
import { View } from 'react-native';

import { apiRequest } from '../../../core/api';
import { useOperation } from '../../../core/currentness/useOperation';
import { mobileErrorMessage, mobileUserCopy } from '../../../core/messages/mobileErrorMessage';
import { withPageParams } from '../../../core/paging/pages';
import { usePagedList } from '../../../core/paging/usePagedList';
import { createMemberReportTarget } from '../../../navigation/memberReportTarget';
import type { Navigate } from '../../../navigation/routes';
import { useOpaqueRenderKey } from '../../../navigation/useOpaqueRenderKey';
import { pagedScreenProps } from '../../../ui/pagedScreenProps';
import { Button, Field, Header, Notice, Outcome, Screen, SectionTitle, TextLine } from '../../../ui/widgets';
import { AndroidMerchantDeliveryIntentSelector } from '../../delivery/AndroidMerchantDeliveryIntentSelector';
import { AndroidDataExportControl } from '../../export/AndroidDataExportControl';
import type { MemberChangePatch } from '../../members/change/memberChangePatch';
import { AcceptanceMember, type ListedMember } from './AcceptanceMember';
import { useAcceptanceSettings } from './useAcceptanceSettings';

export interface AcceptancePageProps {
  token: string;
  communityId: string;
  commerceFeaturesEnabled?: boolean;
  acceptanceSandbox?: boolean;
  canReadMemberRecords?: boolean;
  navigate: Navigate;
}

/** The settings page of acceptance tests, in which paid settings are only played through. No build shows it. */
export function CommunitySettingsAndroid(props: AcceptancePageProps) {
  return <Page key={useOpaqueRenderKey(`${props.token}:${props.communityId}`)} {...props} />;
}

export { CommunitySettingsAndroid as CommunitySettingsScreen };

function Page(props: AcceptancePageProps) {
  const { token, communityId, navigate } = props;
  const { message, run, say } = useOperation([], {
    sentenceFor: (error) => mobileErrorMessage(error, '保存失败'),
    followsForeground: false,
  });
  const { fields, edit, sale, saveSettings } = useAcceptanceSettings(props);
  const [expandedId, setExpandedId] = useState<string | null>(null);
  const membersPath = `/communities/${communityId}/members`;
  const list = usePagedList<ListedMember>({
    scopeKey: `account:${token}:community:${communityId}:members`,
    identify: ({ userId }) => userId,
    // So a change shows also far down.
    replaceOnRefresh: 'atReply',
    loadPage: (page, size, signal) => apiRequest(withPageParams(membersPath, page, size), { signal }, token),
  });

  const updateMember = ({ userId }: ListedMember, change: MemberChangePatch) =>
    run(
      async () => {
        await apiRequest(
          `${membersPath}/${encodeURIComponent(userId)}`,
          { method: 'PATCH', body: JSON.stringify(change) },
          token,
        );
        list.refresh();
        return '成员角色与个人权限已更新';
      },
      (error) => mobileErrorMessage(error, '成员更新失败'),
    );

  function showRecords({ userId }: ListedMember): void {
    const target = createMemberReportTarget(communityId, userId);
    if (target) navigate('memberEvents', target);
    else say('成员信息暂不完整，请刷新后重试');
  }

  const head = (
    <>
      <Header
        eyebrow="COMMUNITY SETTINGS"
        title="社群设置与权限"
        action={<Button title="返回" variant="light" onPress={() => navigate('management', communityId)} />}
      />
      {message !== '' && <Outcome>{mobileUserCopy(message)}</Outcome>}
    </>
  );
  return (
    <Screen virtualized keptAbove={head} {...pagedScreenProps(list)}>
      {list.refreshError !== '' && <Notice danger>{list.refreshError}</Notice>}

      <View>
        <SectionTitle>基础设置</SectionTitle>
        <Field placeholder="社群名称" value={fields.name} onChangeText={(name) => edit({ name })} />
        <Field
          placeholder="社群介绍"
          multiline
          value={fields.description}
          onChangeText={(description) => edit({ description })}
        />
        {sale ? (
          <>
            <TextLine kind="label">入群价格（元）</TextLine>
            <Field
              aria-label="入群价格（元）"
              keyboardType="decimal-pad"
              value={fields.price}
              onChangeText={(price) => edit({ price })}
            />
            <AndroidMerchantDeliveryIntentSelector
              {...sale}
              value={fields.intent}
              onChange={(intent) => edit({ intent })}
            />
            <TextLine kind="label">成员有效期（天，留空为长期）</TextLine>
            <Field
              aria-label="成员有效期（天，留空为长期）"
              keyboardType="number-pad"
              value={fields.days}
              onChangeText={(days) => edit({ days })}
            />
          </>
        ) : (
          <Notice>当前可修改基础资料；收费与成员有效期设置暂未开放，不会覆盖已有设置。</Notice>
        )}
        <Button title="保存社群设置" onPress={() => void run(saveSettings)} />

        <SectionTitle>成员与管理员</SectionTitle>
        <AndroidDataExportControl token={token} target={{ kind: 'members', communityId }} />
        <TextLine kind="hint">{`共 ${list.total} 位 · 当前显示 ${list.visibleItems.length} 位 · 每批 10 位`}</TextLine>
      </View>
      {list.visibleItems.map((member) => (
        <AcceptanceMember
          key={member.userId}
          member={member}
          expanded={expandedId === member.userId}
          onToggle={() => setExpandedId(expandedId === member.userId ? null : member.userId)}
          onChange={(change) => void updateMember(member, change)}
          onRecords={props.canReadMemberRecords ? () => showRecords(member) : undefined}
        />
      ))}
    </Screen>
  );
}
