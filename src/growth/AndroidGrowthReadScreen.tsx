/*
 * Decides which growth page may be drawn, and for which community, before anything is read. Mode
 * and target select the page, the community comes from the target, the current access or the kept
 * personal id, and `growthReadAccess` must then agree. What passes goes into a render scope named
 * after all that the answer rests on. Inside it, the workspace ties a read client to a lease and
 * replaces the content with a notice while that lease is inactive.
 */
import type { ReactNode } from 'react';

import { apiRequest } from '../core/api';
import { useLease } from '../core/currentness/useLease';
import { useScoped } from '../core/currentness/useScoped';
import {
  androidPersonalContributionTarget,
  androidPersonalPromotionTarget,
} from '../navigation/personalGrowthTargets';
import type { Navigate } from '../navigation/routes';
import { useAndroidLocalBack } from '../navigation/useAndroidLocalBack';
import { OpaqueRenderScope } from '../navigation/useOpaqueRenderKey';
import { AndroidSubpageHeader } from '../ui/pageChrome';
import { Notice, Screen } from '../ui/widgets';
import { GrowthContent } from './GrowthContent';
import { GROWTH_PAGES, type GrowthMode, type GrowthPageName, type GrowthScope } from './growthPages';
import { androidPersonalContributionReadEnabled, growthReadAccess } from './growthReadAccess';
import { createGrowthReadClient } from './records/createGrowthReadClient';
import { AndroidPersonalPromotionScreen } from './referral/AndroidPersonalPromotionScreen';

export interface AndroidGrowthReadScreenProps extends Omit<GrowthScope, 'communityId'> {
  /** A community, or one of the two personal targets. Without it, the current community. */
  communityId?: string | null;
  mode: GrowthMode;
  navigate: Navigate;
  /** Stands above the page's header. */
  above?: ReactNode;
}

/** The member's own records stay with the last community that was current, also when none is any more. */
function usePersonalCommunity(
  { accountId, token, access }: AndroidGrowthReadScreenProps,
  isPersonal: boolean,
) {
  // A plain object that is changed during render without causing another one. It is scoped to
  // account, token and kind of page, so an id kept for one account isn't handed to the next.
  const kept = useScoped([accountId, token, isPersonal], (): { id?: string } => ({}));
  if (!isPersonal || !accountId || !token) return undefined;
  const current = access?.currentCommunity?.communityId;
  // Another user's access clears the id before the next line may set it. If the current community
  // is missing or can't be read, neither line applies for the right user and the earlier id is
  // returned.
  if (access && access.userId !== accountId) kept.id = undefined;
  if (growthReadAccess(access, accountId, current, 'account')) kept.id = current;
  return kept.id;
}

/**
 * The hooks stand above the first return because React needs them called in the same order on each
 * render; `isPersonal` switches them instead.
 */
export function AndroidGrowthReadScreen(props: AndroidGrowthReadScreenProps) {
  const { accountId, token, access, communityId: target, mode, navigate } = props;
  // Both halves are needed: the same mode with another target is the community's page, with a
  // different title, level and way back.
  const isPersonal = mode === 'contributions' && target === androidPersonalContributionTarget;
  const personalCommunity = usePersonalCommunity(props, isPersonal);
  useAndroidLocalBack('contributions', isPersonal, () => navigate('account'));

  if (mode === 'growth' && target === androidPersonalPromotionTarget) {
    return <AndroidPersonalPromotionScreen accountId={accountId} token={token} navigate={navigate} />;
  }

  const page = isPersonal ? 'personal' : mode;
  const { title, level } = GROWTH_PAGES[page];
  // A personal page never falls back to the current community directly; it takes only the id that
  // passed the check in `usePersonalCommunity`.
  const communityId = isPersonal ? personalCommunity : (target ?? access?.currentCommunity?.communityId);
  // Takes the way back as a function, since the refusal below can name no community, while an
  // allowed page returns to the management of its own.
  const header = (toManagement: () => void) => (
    <>
      {props.above}
      <AndroidSubpageHeader
        title={title}
        backLabel={isPersonal ? '返回我的' : '返回社群管理'}
        onBack={isPersonal ? () => navigate('account') : toManagement}
      />
    </>
  );

  if (!communityId || !growthReadAccess(access, accountId, communityId, level)) {
    return (
      <Screen>
        {header(() => navigate('management'))}
        <Notice danger>{isPersonal ? '请先选择要查看本人贡献记录的社群' : '请先进入你有权查看的社群'}</Notice>
      </Screen>
    );
  }
  const pageHeader = header(() => navigate('management', communityId));
  if (isPersonal && !androidPersonalContributionReadEnabled) {
    return (
      <Screen>
        {pageHeader}
        <Notice>本人贡献记录查询暂未开放，请稍后再试。</Notice>
      </Screen>
    );
  }
  // JSON keeps the parts apart, so "a" with "bc" can't equal "ab" with "c". The context version is
  // included, so changed rights give another identity even when account and community stay the
  // same.
  return (
    <OpaqueRenderScope
      identity={JSON.stringify([accountId, token, communityId, page, access?.contextVersion])}
    >
      <GrowthWorkspace scope={{ accountId, token, access, communityId }} page={page} header={pageHeader} />
    </OpaqueRenderScope>
  );
}

function GrowthWorkspace(props: { scope: GrowthScope; page: GrowthPageName; header: ReactNode }) {
  const { accountId, token, communityId } = props.scope;
  // Only the personal page follows the foreground. The others stay mounted in the background,
  // which keeps a half-filled redemption form and its open request.
  const { active, generation, isCurrent } = useLease([accountId, token, communityId], {
    followsForeground: props.page === 'personal',
  });
  const client = useScoped([isCurrent], () =>
    createGrowthReadClient({ accountId, token, request: apiRequest, isCurrent }, communityId),
  );
  // The generation as key mounts the content anew after a return, so the records are read again
  // and old rows, sections and sheets are gone.
  if (active) return <GrowthContent key={generation} client={client} {...props} />;
  return (
    <Screen>
      <Notice>返回后将重新核对本人贡献记录。</Notice>
    </Screen>
  );
}
