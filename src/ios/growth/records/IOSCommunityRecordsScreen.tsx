/*
 * Decides whether records can be shown, and which. It derives the community and the rights from
 * the access context, then either names the first obstacle or renders the creation codes or the
 * contributions. The chosen list gets a key made of everything it depends on, so a change of
 * account, community or rights starts it afresh.
 */
import { shutFlag } from '../../../core/release/shutFlag';
import type { AccessContext } from '../../../navigation/access';
import type { Navigate } from '../../../navigation/routes';
import { useOpaqueRenderKey } from '../../../navigation/useOpaqueRenderKey';
import { useIOSRouteFocus } from '../../../ui/ios/routeContext';
import { Header, Notice, Screen } from '../../../ui/widgets';
import { ContributionRecords, contributionsTitle } from './ContributionRecords';
import { CREATION_TITLE, CreationRecords } from './CreationRecords';

export const personalContributionHistoryEnabled = shutFlag('personalContributionHistoryEnabled');

export interface IOSCommunityRecordsScreenProps {
  screen: 'contributions' | 'creationCodes';
  token: string;
  accountId: string;
  access: AccessContext | null;
  navigate: Navigate;
  activationPreviewOnly?: boolean;
  personalOnly?: boolean;
  personalCommunityId?: string;
  personalHistoryEnabled?: boolean;
}

/** A community's contributions or the member's creation codes, or the reason why they can't be shown. */
export function IOSCommunityRecordsScreen(props: IOSCommunityRecordsScreenProps) {
  const { screen, token, accountId, access, navigate, activationPreviewOnly = false } = props;
  // The release flag is asked only when the caller passes no personalHistoryEnabled.
  const { personalOnly = false, personalHistoryEnabled = personalContributionHistoryEnabled() } = props;
  const viewer = { token, accountId, navigate, paused: !useIOSRouteFocus().focused };
  const current = access?.currentCommunity;
  const has = (capability: string) => current?.capabilities?.includes(capability) ?? false;
  // A community given for the personal history wins over the current one, so a member can read the
  // history of a community other than the current one. Without either, the empty text is caught
  // below.
  const communityId = (personalOnly && props.personalCommunityId) || current?.communityId || '';
  const teamReadAllowed = !personalOnly && has('growth.manage');
  const isCreation = screen === 'creationCodes';
  // The history switch counts only for the personal view, so turning it does not remount the other
  // lists.
  const key = useOpaqueRenderKey(
    JSON.stringify([
      [screen, token, accountId, access?.contextVersion, current?.communityId, communityId],
      [teamReadAllowed, activationPreviewOnly, personalOnly, personalOnly && personalHistoryEnabled],
    ]),
  );

  // The order matters. Creation codes need only a signed-in account that matches the access
  // context, so they leave before the community is asked for. The personal history needs its
  // switch but not community.view, which is required for the general list alone.
  function obstacle(): string | null {
    if (!token || !accountId) return '请登录后查看本人记录。';
    if (access && access.userId !== accountId) return '正在同步当前账号权限，请稍后重试。';
    if (isCreation) return null;
    if (!access) return '正在同步社群权限，请稍后重试。';
    if (!communityId) return '请先选择当前社群，再查看贡献记录。';
    if (!personalOnly) return has('community.view') ? null : '当前社群未授予记录读取权限。';
    return personalHistoryEnabled
      ? null
      : '本人贡献历史暂未开放，开放后可查询自己的历史记录；本页不提交贡献或发放奖励。';
  }

  const notice = obstacle();
  if (notice) {
    return (
      <Screen>
        <Header eyebrow="RECORDS" title={isCreation ? CREATION_TITLE : contributionsTitle(personalOnly)} />
        <Notice>{notice}</Notice>
      </Screen>
    );
  }
  if (isCreation)
    return <CreationRecords key={key} {...viewer} activationPreviewOnly={activationPreviewOnly} />;
  return (
    <ContributionRecords
      key={key}
      {...{ ...viewer, communityId, teamReadAllowed, personalOnly }}
      communityName={current?.communityId === communityId ? current.name : '历史社群'}
    />
  );
}
