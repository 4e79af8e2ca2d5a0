/*
 * Shows the panel where a community's owner buys a year of a higher plan with diamonds, and where
 * an earlier purchase is checked or closed. The hook supplies the state and the actions, and this
 * code decides which buttons are shown and which can be pressed. The user first asks for a quote,
 * then confirms exactly the quote on display, and from then on the kept record governs what is
 * offered. Querying and closing depend on their own flags and not on ownership, so they stay
 * usable after the owner has changed.
 */
import { StyleSheet, Text } from 'react-native';

import { Card, Notice, Outcome, SectionTitle, SpacedButton } from '../../../ui/widgets';
import { useTextStyles } from '../../useTextStyles';
import { IOSCommunityPlanPurchasePanel } from '../appStore/IOSCommunityPlanPurchasePanel';
import { NO_EARLY_RENEWAL, PanelScope, type PlanPanelProps } from '../PanelScope';
import { higherPlans } from '../planValues';
import { isPending, type PlanDiamondRecord } from './planDiamondValidators';
import { usePlanDiamondPurchase } from './usePlanDiamondPurchase';

interface DiamondPanelProps extends PlanPanelProps {
  /** Opens the diamond account. */
  onRecharge?: () => void;
}

export function IOSCommunityPlanDiamondPurchasePanel(props: DiamondPanelProps) {
  return (
    <PanelScope of={props}>
      <Panel {...props} />
    </PanelScope>
  );
}

/**
 * The receipt is tested first, since a record holds either a receipt or a closure. With neither,
 * the purchase is still open and the sentence asks the user to check it.
 */
function recordSentence({ receipt, closed }: PlanDiamondRecord): string {
  if (receipt) return `原购买单已保留：${receipt.orderId}`;
  return closed ? '原请求已确认关闭，记录已保留。' : '已有原购买待核对，查询结果不会自动开启另一笔购买。';
}

/**
 * The buttons follow from the quote and the record. A quote of 500 diamonds with 320 available
 * offers a way to recharge in place of the confirm button, while 500 available is enough to
 * confirm. A record can be queried in any state, but closing is offered only while it is pending.
 */
function Panel(props: DiamondPanelProps) {
  const { owner, workspace, onRecharge } = props;
  const text = useTextStyles();
  const panel = usePlanDiamondPurchase(props);
  const { flags, busy, message, record, quote } = panel;
  // Until the first load is done it isn't known whether a record exists, so purchase, query and
  // closing wait for it.
  const isReady = panel.loaded && !busy;
  // A pending record blocks new quotes as well as confirming, so a second purchase can't start
  // while the first is unsettled. A record with a receipt or a closure doesn't block.
  const canBuy = owner && flags.purchase && isReady && !isPending(record);
  // Leaving goes through the hook and isn't a direct call of onRecharge, so the panel's state has
  // a say in it. Without a handler the buttons are hidden or disabled.
  const recharge = () => panel.leaveFor(onRecharge);
  return (
    <>
      <Card>
        <SectionTitle>钻石购买年度方案</SectionTitle>
        <Notice>
          使用正式钻石购买一年有效期，到期后手动续费，不自动扣款。充值到账后仍需重新获取报价并确认扣钻。
        </Notice>
        <Notice>{NO_EARLY_RENEWAL}</Notice>
        <Notice>
          方案人民币标价供参考。本次所需钻石以平台报价为准；充值包价格和发放钻石以 App Store 实际展示为准。
        </Notice>
        {!owner && <Notice>仅当前社群主可发起年度购买。已有原购买仍可查询。</Notice>}
        {!panel.isOffered && <Notice>钻石购买年度方案暂未开放，你仍可查看完整方案和已有订单记录。</Notice>}
        {owner && onRecharge && (
          <SpacedButton title="查看钻石账户与充值" variant="light" disabled={busy} onPress={recharge} />
        )}
        {message !== '' && <Outcome>{message}</Outcome>}
        {owner &&
          higherPlans(workspace).map(({ id, name }) => (
            <SpacedButton
              key={id}
              title={`查看${name}钻石报价`}
              disabled={!canBuy}
              onPress={() => void panel.askQuote(id)}
            />
          ))}
        {quote && (
          <>
            <Text style={[text.body, styles.quote]}>
              {`${quote.planName}：本次需要 ${quote.diamondAmount} 钻石，报价时可用 ${quote.availableDiamonds} 钻石。`}
            </Text>
            {quote.availableDiamonds < quote.diamondAmount ? (
              <>
                <Notice>当前钻石不足。可在充值到账后返回，重新获取年度报价；不会自动扣钻。</Notice>
                <SpacedButton title="钻石不足，去充值" disabled={!onRecharge || busy} onPress={recharge} />
              </>
            ) : (
              <SpacedButton
                title="确认钻石购买年度方案"
                disabled={!canBuy}
                onPress={() => void panel.confirmPurchase(quote)}
              />
            )}
          </>
        )}
        {record && (
          <>
            <Notice>{recordSentence(record)}</Notice>
            <SpacedButton
              title="查询原年度扣钻结果"
              variant="light"
              disabled={!flags.recovery || !isReady}
              onPress={() => void panel.recover()}
            />
            {isPending(record) && (
              <SpacedButton
                title="核对未完成的年度购买"
                variant="light"
                disabled={!flags.resolution || !isReady}
                onPress={() => void panel.confirmResolve(record)}
              />
            )}
          </>
        )}
      </Card>
      {panel.hasOpenStoreOrder && <IOSCommunityPlanPurchasePanel {...props} recoveryOnly />}
    </>
  );
}

const styles = StyleSheet.create({ quote: { marginBottom: 12 } });
