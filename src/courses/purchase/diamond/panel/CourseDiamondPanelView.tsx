import { StyleSheet, View } from 'react-native';

import { runtimeConfig } from '../../../../core/release/runtimeConfig';
import { useViewState } from '../../../../core/useController';
import { AndroidEditorButton, AndroidSemanticText } from '../../../../ui/pageChrome';
import { Notice, Outcome, SectionTitle } from '../../../../ui/widgets';
import { androidCourseDiamondContractEnabled } from '../../courseDiamondFlags';
import { courseDiamondUnavailable } from '../courseDiamondReaders';
import type { CourseDiamondSnapshot } from '../courseDiamondSnapshot';
import { CourseDiamondOfferView } from './CourseDiamondOfferView';
import type { CourseDiamondPanel } from './createCourseDiamondPanel';

/** Where a diamond purchase stands, and the one step that can follow. */
export function CourseDiamondPanelView({
  panel,
  onRecharge,
}: {
  panel: CourseDiamondPanel;
  onRecharge?: () => void;
}) {
  const { snapshot, offer } = useViewState(panel);
  const { busy, message } = useViewState(panel.operations);
  const original = snapshot?.original;

  function nextStep() {
    if (original && !original.closed)
      return <Settling panel={panel} busy={busy} isOpen={!original.receipt} />;
    if (panel.recoveryOnly) {
      return (
        <Notice>
          {original
            ? '这次请求已关闭，处理记录已保留。'
            : '原支付记录已保留，请先核对原支付结果，不要重复购买。'}
        </Notice>
      );
    }
    if (offer)
      return <CourseDiamondOfferView offer={offer} panel={panel} busy={busy} onRecharge={onRecharge} />;
    return (
      <AndroidEditorButton
        title="获取课程钻石报价"
        disabled={busy || !snapshot || !panel.client.canQuote()}
        onPress={() => void panel.quote()}
      />
    );
  }

  return (
    <View style={styles.column}>
      <SectionTitle>钻石购买课程</SectionTitle>
      {!androidCourseDiamondContractEnabled && (
        <Notice>{courseDiamondUnavailable + (original ? '原支付记录已保留，待接口开放后核对。' : '')}</Notice>
      )}
      {runtimeConfig.androidDistribution !== 'domestic' && (
        <Notice>此发行渠道暂未开放课程钻石购买，不会转为网页或微信充值。</Notice>
      )}
      {message !== '' && <Outcome>{message}</Outcome>}
      {snapshot && <Findings snapshot={snapshot} />}
      {nextStep()}
      {!snapshot && !busy && (
        <AndroidEditorButton
          title="重新读取本机支付记录"
          variant="light"
          onPress={() => void panel.restore()}
        />
      )}
    </View>
  );
}

function Findings({
  snapshot: { original, receipt, wallet, walletChecked },
}: {
  snapshot: CourseDiamondSnapshot;
}) {
  const closure = original?.closed;
  return (
    <>
      {closure && <AndroidSemanticText selectable>{`处理编号：${closure.terminalId}`}</AndroidSemanticText>}
      {closure?.relatedReceipt && (
        <Notice>另有同课程原支付记录，不能视为这次请求已支付；请到我的课程核对当前权益。</Notice>
      )}
      {receipt && (
        <AndroidSemanticText>{`原支付 ${receipt.diamondAmount} 钻 · 已退回 ${receipt.refundedDiamonds} 钻`}</AndroidSemanticText>
      )}
      {receipt && !walletChecked && <Notice>余额尚未核对成功，不显示估算余额；请查询原支付结果。</Notice>}
      {wallet && (
        <AndroidSemanticText>{`服务器可用余额：${wallet.availableDiamonds} 钻`}</AndroidSemanticText>
      )}
    </>
  );
}

function Settling({ panel, busy, isOpen }: { panel: CourseDiamondPanel; busy: boolean; isOpen: boolean }) {
  return (
    <>
      <AndroidEditorButton
        title="查询原支付结果"
        disabled={busy || !androidCourseDiamondContractEnabled}
        onPress={() => void panel.recover()}
      />
      {isOpen && panel.client.canResolveOriginal() && (
        <AndroidEditorButton title="核对并处理原请求" disabled={busy} onPress={() => void panel.resolve()} />
      )}
    </>
  );
}

const styles = StyleSheet.create({
  column: { gap: 6 },
});
