/*
 * Shows the management menu of one community and lets a manager of several switch between them.
 * The access context decides which community is managed, and `consoleEntries` turns that into
 * rows. Pressing a row navigates to its screen, usually with the community's id.
 */
import { mobileUserCopy } from '../../core/messages/mobileErrorMessage';
import type { AccessContext } from '../../navigation/access';
import type { Navigate } from '../../navigation/routes';
import { ChoiceRow, Empty, Header, Notice, Row, Screen, SectionTitle } from '../../ui/widgets';
import { hasCommunityManagementAccess, manageableCommunities } from '../managementAccess';
import { consoleEntries } from './consoleEntries';

export interface ManagementScreenProps {
  access: AccessContext | null;
  /** The current community when it's left out. */
  communityId?: string;
  commerceFeaturesEnabled?: boolean;
  navigate: Navigate;
  /** True when the community is now the current one. */
  onSelectCommunity: (communityId: string) => Promise<boolean>;
}

const SCOPE_NOTE = '。以下仅显示服务端明确授权、且当前候选版本安全开放的社群管理能力。';

/** The earlier console of one page. No route shows it: `management` opens the workspace. */
export function ManagementAndroid({
  access,
  communityId,
  commerceFeaturesEnabled = false,
  navigate,
  onSelectCommunity,
}: ManagementScreenProps) {
  const communities = manageableCommunities(access);
  // An id that isn't among the manageable communities finds nothing. It doesn't fall back to the
  // current community, so the user can't end up managing another one than was asked for.
  const asked = communityId
    ? communities.find((one) => one.communityId === communityId)
    : access?.currentCommunity;
  // The current community hasn't been through the manageable list, so the check is made here for
  // both cases. Without a managed community the entries stay empty and the screen shows its
  // closing message.
  const managed = hasCommunityManagementAccess(asked) ? asked : null;
  const entries = access && managed ? consoleEntries(access, managed, commerceFeaturesEnabled) : [];

  // Navigation waits for the selection to succeed; after a false answer the screen stays where it
  // is.
  async function switchTo(id: string): Promise<void> {
    if (await onSelectCommunity(id)) navigate('management', id);
  }

  // Chips appear from two communities up. Rows are keyed by title because two entries lead to
  // `communitySettings`.
  return (
    <Screen>
      <Header eyebrow="COMMUNITY CONSOLE" title="社群经营中心" />
      {communities.length > 1 && (
        <ChoiceRow
          choices={communities.map((one) => ({ value: one.communityId, label: one.name }))}
          selected={managed?.communityId ?? ''}
          onSelect={(id) => void switchTo(id)}
          layout="scrollingChips"
        />
      )}
      {managed ? (
        <>
          <Notice>{`当前管理：${managed.name}${mobileUserCopy(SCOPE_NOTE)}`}</Notice>
          <SectionTitle>经营管理</SectionTitle>
          {entries.map(({ title, screen, unscoped }) => (
            <Row
              key={title}
              title={title}
              onPress={() => navigate(screen, unscoped ? undefined : managed.communityId)}
            />
          ))}
          {entries.length === 0 && <Empty>当前社群没有可用的管理菜单。</Empty>}
        </>
      ) : (
        <Empty>当前账号没有可管理的社群。经营入口不会向普通用户展示。</Empty>
      )}
    </Screen>
  );
}
export { ManagementAndroid as ManagementScreen };
