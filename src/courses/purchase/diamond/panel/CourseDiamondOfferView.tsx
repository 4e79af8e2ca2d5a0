import { yuanText } from '../../../../core/money';
import { AndroidEditorButton, AndroidSemanticText } from '../../../../ui/pageChrome';
import { Notice } from '../../../../ui/widgets';
import type { CourseDiamondOffer } from '../createCourseDiamondPurchase';
import type { CourseDiamondPanel } from './createCourseDiamondPanel';

interface OfferViewProps {
  offer: CourseDiamondOffer;
  panel: CourseDiamondPanel;
  busy: boolean;
  onRecharge?: () => void;
}

/** A quote beside the learner's balance, to be paid or cancelled. */
export function CourseDiamondOfferView({
  offer: { quote, wallet },
  panel,
  busy,
  onRecharge,
}: OfferViewProps) {
  const canPurchase = panel.client.canPurchase();
  const canAfford = !wallet.accountRestricted && wallet.availableDiamonds >= quote.diamondAmount;
  const validity = quote.validityDays === null ? '以课程权益为准' : `${quote.validityDays}天`;
  return (
    <>
      <AndroidSemanticText>{`本次支付 ${quote.diamondAmount} 钻`}</AndroidSemanticText>
      <AndroidSemanticText>{`服务端价格 ${yuanText(quote.priceMinor)} · 有效期${validity}`}</AndroidSemanticText>
      <AndroidSemanticText>{`当前可用 ${wallet.availableDiamonds} 钻`}</AndroidSemanticText>
      {!canPurchase && <Notice>真实扣钻尚未开放，可核对报价。</Notice>}
      <AndroidEditorButton
        title="确认钻石支付"
        disabled={busy || !canPurchase || !canAfford}
        onPress={() => void panel.pay()}
      />
      <AndroidEditorButton title="取消本次报价" variant="light" disabled={busy} onPress={panel.cancelQuote} />
      {!canAfford && <Notice>可用钻石不足或账户受限，请先到“我的 → 钻石账户”核对。</Notice>}
      {!canAfford && !wallet.accountRestricted && onRecharge && (
        <AndroidEditorButton title="前往钻石账户" variant="light" disabled={busy} onPress={onRecharge} />
      )}
    </>
  );
}
