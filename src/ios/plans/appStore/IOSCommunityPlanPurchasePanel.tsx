import { Card, Notice, Outcome, SectionTitle, SpacedButton } from '../../../ui/widgets';
import { NO_EARLY_RENEWAL, PanelScope, type PlanPanelProps } from '../PanelScope';
import { higherPlans } from '../planValues';
import { iosCommunityPlanPurchaseEnabled } from './releaseGate';
import { useAnnualPlanPurchase } from './useAnnualPlanPurchase';

interface AnnualPlanProps extends PlanPanelProps {
  /** Only asks about the purchase that this phone has started. */
  recoveryOnly?: boolean;
}

export function IOSCommunityPlanPurchasePanel(props: AnnualPlanProps) {
  return (
    <PanelScope of={props} also={[props.recoveryOnly, iosCommunityPlanPurchaseEnabled()]}>
      <AnnualPlanPanel {...props} />
    </PanelScope>
  );
}

function AnnualPlanPanel(props: AnnualPlanProps) {
  const { owner, workspace, recoveryOnly = false } = props;
  const panel = useAnnualPlanPurchase(props);
  const { enabled, busy, message, hasLocal, continuablePlanId } = panel;
  const canPay = enabled && !busy;
  return (
    <Card>
      <SectionTitle>{recoveryOnly ? '历史年费订单查询' : '社群年度方案与续费'}</SectionTitle>
      <Notice>
        {recoveryOnly
          ? '仅核对已有年费订单。不会在这里创建新订单、发起付款或改用钻石支付。'
          : '先创建免费社群，再由社群主选择年度方案。付款金额以 App Store 显示为准；付款后以实际生效结果为准，不会自动续费扣款。'}
      </Notice>
      <Notice>{NO_EARLY_RENEWAL}</Notice>
      {!owner && <Notice>仅当前社群主可购买年度方案或查询相关购买记录。</Notice>}
      {!enabled && <Notice>年度方案暂时无法购买，当前无法付款。你仍可查看社群版本和已有购买记录。</Notice>}
      {message !== '' && <Outcome>{message}</Outcome>}
      {hasLocal && (
        <Notice>
          {continuablePlanId
            ? '这笔购买在 App 内取消，尚未发起系统付款。可明确继续同一笔付款，不会创建另一笔订单。'
            : '已有购买记录，当前暂不能开始另一笔购买。你可以先查询这次购买的付款与生效状态。'}
        </Notice>
      )}
      {owner && !recoveryOnly && (
        <>
          {continuablePlanId && (
            <SpacedButton
              title="继续这笔付款"
              disabled={!canPay}
              onPress={() => panel.continuePurchase(continuablePlanId)}
            />
          )}
          {higherPlans(workspace).map(({ id, name }) => (
            <SpacedButton
              key={id}
              title={`查看${name}购买价格`}
              disabled={!canPay || hasLocal !== false || panel.hasPendingPayment}
              onPress={() => panel.purchase(id)}
            />
          ))}
        </>
      )}
      {owner && (
        <>
          <SpacedButton
            title="查询购买与生效状态"
            variant="light"
            disabled={busy || !hasLocal}
            onPress={() => panel.query(false)}
          />
          <SpacedButton
            title="查询 App Store 付款记录"
            variant="light"
            disabled={!canPay || !hasLocal}
            onPress={() => panel.query(true)}
          />
        </>
      )}
    </Card>
  );
}
