/*
 * Draws the card of the current plan and a card for each plan on offer, with the same details in
 * both. A plan card combines three things: what `annualPlanAction` allows, whether the latest
 * yearly order was for this plan, and which plan the screen's shared `choice` has selected. From
 * these it shows an upgrade button, the purchase itself, or the way to the old orders.
 */
import { Text } from 'react-native';

import { percentText, yuanText } from '../../core/money';
import { androidProductionBusinessEnabled } from '../../core/release/flags';
import { useRecordStyles } from '../../ui/useRecordStyles';
import { Button, Card, Notice } from '../../ui/widgets';
import {
  AndroidCommunityPlanPurchase,
  type AndroidCommunityPlanPurchaseProps,
} from './AndroidCommunityPlanPurchase';
import { annualPlanAction } from './annualPlanAction';
import { limitText, Lines } from './ResourceCards';
import type { CommunityPlan, PlanWorkspace } from './resourceRecords';
import { resourceBytes, resourcePeriod, UNSTATED } from './resourceTexts';
import type { PlanChoice } from './usePlanChoice';

/**
 * A price of 0 means nothing more to pay just for the plan in use; for another plan it's shown as
 * unconfirmed. Other prices are marked as yearly or as a historical order, whose period the order
 * itself states.
 */
function priceLine({ priceMinor, current }: CommunityPlan, annualPrice: boolean): string {
  if (priceMinor === 0) return current ? '当前版本无需另付版本费' : '价格待确认';
  return `版本价格：${yuanText(priceMinor)}${annualPrice ? ' / 年' : '（历史订购，周期以原订单为准）'}`;
}

export function PlanDetails({ plan, annualPrice }: { plan: CommunityPlan; annualPrice: boolean }) {
  const styles = useRecordStyles();
  // `null` means that the server stated no bandwidth, which is shown as such and not as 0 Mbps.
  const { peakBandwidthMbps: bandwidth } = plan;
  return (
    <>
      <Text style={styles.title}>{plan.name}</Text>
      {plan.description !== '' && <Text style={styles.body}>{plan.description}</Text>}
      <Lines
        lines={[
          `成员：${limitText(plan.memberLimit)} · 管理员：${plan.adminSeats}`,
          `存储空间：${resourceBytes(plan.storageBytes)} · 月流量：${resourceBytes(plan.cdnTrafficBytes)}`,
          `峰值带宽：${bandwidth === null ? UNSTATED : `${bandwidth} Mbps`}`,
          `平台服务费：${percentText(plan.platformFeeBps)}`,
        ]}
      />
      <Text style={styles.name}>{priceLine(plan, annualPrice)}</Text>
    </>
  );
}

function termLines({ annualTerm: term, plans }: PlanWorkspace): string[] {
  // `null` says that there's no yearly order, `undefined` that the server didn't tell. The two get
  // different sentences, so that a missing field isn't read as a missing order.
  if (!term) return [term === null ? '暂无年度订购记录' : '订购有效期信息暂未提供'];
  // The ordered plan may no longer be in the list, in which case a general name takes its place.
  return [
    `最近订购记录：${plans.find(({ id }) => id === term.planId)?.name ?? '社群版本'}`,
    `订购有效期：${resourcePeriod(term)}`,
    term.revokedAt ? '此订购记录已撤销' : '有效状态以当前版本和资源额度为准',
    '不会自动续费',
  ];
}

/**
 * The price is called yearly just when the latest yearly order is for this very plan; otherwise
 * it's marked as historical.
 */
export function CurrentPlanCard({ workspace }: { workspace: PlanWorkspace }) {
  const styles = useRecordStyles();
  const { currentPlan, annualTerm } = workspace;
  return (
    <Card style={styles.lines}>
      <PlanDetails plan={currentPlan} annualPrice={annualTerm?.planId === currentPlan.id} />
      <Text style={styles.accent}>当前版本</Text>
      <Lines lines={termLines(workspace)} />
    </Card>
  );
}

interface PlanCardProps extends AndroidCommunityPlanPurchaseProps {
  workspace: PlanWorkspace;
  choice: PlanChoice;
}

/**
 * `purchase` gathers what the purchase component needs and goes to it whole, so a prop added to
 * that interface passes through here without a change.
 */
export function PlanCard({ workspace, choice, ...purchase }: PlanCardProps) {
  const styles = useRecordStyles();
  const { plan } = purchase;
  const action = annualPlanAction(plan, workspace.currentPlan);
  const wasOrdered = workspace.annualTerm?.planId === plan.id;
  const isSelected = choice.selectedId === plan.id;
  // Shut while old records are being checked, while a notice stands, or when another plan is
  // selected. With plan A selected, B's button is disabled and A's isn't, so one purchase at a
  // time can be open.
  const isBlocked = choice.isChecking || choice.notice !== '' || (choice.selectedId !== null && !isSelected);
  const shutTitle = wasOrdered ? '手工续费暂未开放' : '升级暂未开放';
  // A selected plan needn't be an upgrade any more, for instance once its order has made it the
  // current one. It then gets a button to the old orders instead of a second purchase. A notice
  // hides both.
  return (
    <Card style={styles.lines}>
      <PlanDetails plan={plan} annualPrice={!plan.current || wasOrdered} />
      <Text style={styles.accent}>{plan.current ? '当前版本' : plan.active ? '可选版本' : '暂不可选'}</Text>
      {action === 'current' && androidProductionBusinessEnabled && (
        <Notice>
          当前版本不支持提前续费或叠加有效期。到期后，由服务端恢复免费版，再选择可购买的付费版本重新订购；本页不会自行延长有效期。
        </Notice>
      )}
      {action === 'upgrade' && (
        <Button
          title={androidProductionBusinessEnabled ? '查看年费购买方式' : shutTitle}
          disabled={!androidProductionBusinessEnabled || isBlocked}
          onPress={() => choice.select(plan.id)}
        />
      )}
      {isSelected &&
        choice.notice === '' &&
        (action === 'upgrade' ? (
          <AndroidCommunityPlanPurchase {...purchase} />
        ) : (
          <Button title="查看原年费订单" variant="light" onPress={() => purchase.onOrders()} />
        ))}
    </Card>
  );
}
