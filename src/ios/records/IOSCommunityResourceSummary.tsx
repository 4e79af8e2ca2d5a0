/*
 * Draws a community's current plan, the plans on offer and its quota above a list of records. The
 * two reads behind it arrive together but can fail separately, so the half that succeeded is still
 * shown next to a notice about the other. The button and the purchase panel share one `load`, so a
 * refresh from either reads both records again.
 */
import { Notice, SectionTitle, SpacedButton } from '../../ui/widgets';
import { FinancialLines } from '../finance/FinancialLines';
import { IOSCommunityPlanDiamondPurchasePanel } from '../plans/diamonds/IOSCommunityPlanDiamondPurchasePanel';
import type { PlanScope } from '../plans/planConnection';
import { allocationLines, planLines, termLines } from './resourceLines';
import { useResourceSummary } from './useResourceSummary';

interface ResourceSummaryProps extends PlanScope {
  paused: boolean;
  /** The member owns the community, and it's active. */
  owner?: boolean;
  /**
   * Not used here directly: it reaches the purchase panel through the spread props.
   */
  onRecharge?: () => void;
}

export function IOSCommunityResourceSummary(props: ResourceSummaryProps) {
  const { active, busy, load, summary } = useResourceSummary(props, props.paused);
  // While the summary is inactive nothing is drawn, the purchase panel included.
  if (!active) return null;
  // Undefined means that nothing has been read yet, null that the read failed. The notices below
  // therefore compare with null strictly; a loose test would report a failure before the first
  // answer.
  const { workspace, allocation } = summary ?? {};
  return (
    <>
      <SectionTitle>当前版本与额度</SectionTitle>
      <Notice>
        这里可查看社群版本、资源总额度和历史购买记录。独立增值包已停售，历史记录仍可查看。年度方案付款后，请以实际生效结果为准；不会自动扣费。
      </Notice>
      {!busy && workspace === null && <Notice danger>版本目录读取失败，请重试</Notice>}
      {!busy && allocation === null && <Notice danger>当前额度读取失败，请重试</Notice>}
      <SpacedButton
        title={busy ? '正在读取版本与额度…' : '重新读取版本与额度'}
        variant="light"
        disabled={busy}
        onPress={() => void load()}
      />
      {workspace && (
        <>
          <FinancialLines
            title={`当前版本：${workspace.currentPlan.name}`}
            lines={termLines(workspace.annualTerm)}
          />
          <IOSCommunityPlanDiamondPurchasePanel
            {...props}
            owner={props.owner === true}
            workspace={workspace}
            onRefresh={load}
          />
          {workspace.plans
            .filter((plan) => plan.active)
            .map((plan) => (
              <FinancialLines
                key={plan.id}
                title={plan.id === workspace.currentPlan.id ? `${plan.name} · 当前` : plan.name}
                lines={planLines(plan)}
              />
            ))}
        </>
      )}
      {allocation && (
        <FinancialLines title={`资源配置版本 · ${allocation.version}`} lines={allocationLines(allocation)} />
      )}
    </>
  );
}
