/*
 * Decides which records view the current account may see, and shows a sentence instead when
 * something is lacking. The checks run from the session through the access context to the
 * community and its capabilities, and only then is a view mounted that reads anything. The scope
 * built after them is what the views below use for their requests.
 */
import { useState } from 'react';

import type { AccessContext } from '../../navigation/access';
import type { Navigate } from '../../navigation/routes';
import { useOpaqueRenderKey } from '../../navigation/useOpaqueRenderKey';
import { useIOSRouteFocus } from '../../ui/ios/routeContext';
import { Header, Notice, Screen } from '../../ui/widgets';
import type { OperationalKind } from '../finance/parseOperationalRead';
import { IOSMerchantOnboardingScreen } from '../merchant/onboarding/IOSMerchantOnboardingScreen';
import { FinanceRecords } from './FinanceRecords';
import { SingleRecords } from './SingleRecords';

export interface OperationalRecordsProps {
  screen: OperationalKind | 'finance';
  token: string;
  accountId: string;
  access: AccessContext | null;
  navigate: Navigate;
}

const Closed = ({ children }: { children: string }) => (
  <Screen>
    <Header eyebrow="READ-ONLY RECORDS" title="社群业务记录" />
    <Notice>{children}</Notice>
  </Screen>
);

/** The current community's merchant account, books and resources, or the reason why they can't be shown. */
export function IOSOperationalRecordsScreen({
  screen,
  token,
  accountId,
  access,
  navigate,
}: OperationalRecordsProps) {
  const paused = !useIOSRouteFocus().focused;
  const [isOnboarding, setOnboarding] = useState(false);
  const community = access?.currentCommunity;
  // Everything that decides whose records are shown goes into the key. When the key changes, React
  // mounts the view anew, so no rows or half-done steps pass from one account or community to
  // another.
  const key = useOpaqueRenderKey(
    JSON.stringify([screen, accountId, token, access?.contextVersion, community?.communityId]),
  );

  if (!token || !accountId) return <Closed>请登录后查看记录。</Closed>;
  // The access context can lag behind a change of account; a missing one ends here too.
  if (access?.userId !== accountId) return <Closed>正在同步当前账号权限，请稍后重试。</Closed>;
  if (!community) return <Closed>请先选择当前社群。</Closed>;
  const enough = screen === 'merchant' ? ['merchant.open', 'merchant.manage'] : ['finance.manage'];
  // One of the listed capabilities is enough. A community without a capability list is refused,
  // since `undefined` counts as no.
  if (!enough.some((one) => community.capabilities?.includes(one)))
    return <Closed>当前社群未授予此项读取权限。</Closed>;

  const scope = { token, accountId, communityId: community.communityId };
  if (screen === 'merchant' && isOnboarding) {
    return <IOSMerchantOnboardingScreen key={key} context={scope} onExit={() => setOnboarding(false)} />;
  }
  const view = { ...scope, paused, navigate };
  if (screen === 'finance') return <FinanceRecords key={key} {...view} />;
  const owner = community.membershipRole === 'owner' && community.status === 'active';
  return (
    <SingleRecords key={key} {...view} kind={screen} owner={owner} onOnboarding={() => setOnboarding(true)} />
  );
}
