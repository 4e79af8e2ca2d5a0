import { Fragment, type ReactNode } from 'react';

import { useIOSActivityLease } from '../../core/currentness/useIOSActivityLease';
import { useOpaqueRenderKey } from '../../navigation/useOpaqueRenderKey';
import type { PlanScope } from './planConnection';
import type { CommunityPlanWorkspace } from './planValues';

export interface PlanPanelProps extends PlanScope {
  workspace: CommunityPlanWorkspace;
  owner: boolean;
  paused: boolean;
  onRefresh: () => void | Promise<void>;
}

interface PanelScopeProps {
  of: PlanPanelProps;
  /** What else starts the panel afresh. */
  also?: readonly unknown[];
  children: ReactNode;
}

/** Shows a panel only while it's in sight, and starts it afresh with any change of what it was given. */
export function PanelScope({ of, also, children }: PanelScopeProps) {
  const { token, accountId, communityId, workspace, owner, paused } = of;
  const { active, generation } = useIOSActivityLease();
  const key = useOpaqueRenderKey(
    JSON.stringify([token, accountId, communityId, workspace, owner, generation, also]),
  );
  return paused || !active ? null : <Fragment key={key}>{children}</Fragment>;
}

export const NO_EARLY_RENEWAL = '有效期内暂不支持同档提前续费；到期后查看可购买方案。';
