/*
 * Reads the community's summary and, once it holds a workspace, mounts the purchase panel on it.
 * The panel gets the same load function as onRefresh, so a refresh asked for inside it goes
 * through the hook that feeds it.
 */
import { IOSCommunityPlanPurchasePanel } from '../../../../ios/plans/appStore/IOSCommunityPlanPurchasePanel';
import { useResourceSummary } from '../../../../ios/records/useResourceSummary';
import { useIOSRouteFocus } from '../../../../ui/ios/routeContext';
import { Notice, Screen } from '../../../../ui/widgets';
import type { SceneInputs } from '../../iosScreen';

/** The App Store's plan panel in its full form, which no screen shows. */
export function PlanPanelBench({ token, accountId, communityId, access }: SceneInputs) {
  const scope = { token, accountId, communityId };
  // A scene out of focus pauses the summary hook and the panel together.
  const paused = !useIOSRouteFocus().focused;
  const { summary, load } = useResourceSummary(scope, paused);
  // The workspace has three cases: undefined before there is a summary, which draws nothing, null,
  // which draws the notice, and a value, which draws the panel. The strict test for null keeps the
  // first two apart.
  return (
    <Screen>
      {summary?.workspace === null && <Notice danger>社群版本读取失败，请返回后重新进入。</Notice>}
      {summary?.workspace && (
        <IOSCommunityPlanPurchasePanel
          {...scope}
          workspace={summary.workspace}
          owner={access?.currentCommunity?.membershipRole === 'owner'}
          paused={paused}
          onRefresh={load}
        />
      )}
    </Screen>
  );
}
