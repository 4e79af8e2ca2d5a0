import { Text, View } from 'react-native';

import type { WechatNativePort } from '../../../core/finance/wechatPay';
import { serverMoney } from '../../../core/money';
import { useController } from '../../../core/useController';
import { useLatest } from '../../../navigation/useLatest';
import { paletteStyles } from '../../../ui/appearance/paletteStyles';
import { socialTypography } from '../../../ui/tokens';
import { Button, Field, Notice, Outcome, SectionTitle } from '../../../ui/widgets';
import { AmountTile, AmountTiles } from './AmountTile';
import { AndroidWechatReadiness } from './AndroidWechatReadiness';
import type { DomesticRechargeClient } from '../createDomesticRechargeClient';
import { createRecharge } from './createRecharge';
import { rechargeUnavailable } from '../rechargeErrorMessage';
import { RechargeTerms } from './RechargeTerms';

export interface AndroidRechargePanelProps {
  client: DomesticRechargeClient;
  /** Whether the diamond account isn't known to be free of restrictions. */
  restricted: boolean;
  onCredited: (orderId: string) => void;
  native?: WechatNativePort;
}

export function AndroidRechargePanel({ client, restricted, onCredited, native }: AndroidRechargePanelProps) {
  const styles = useStyles();
  const latestOnCredited = useLatest(onCredited);
  const [state, recharge] = useController(
    () => createRecharge(client, native, (orderId) => latestOnCredited.current(orderId)),
    [client, native],
  );

  const { catalogue, selection, customText, busy, message, result } = state;
  const canRecharge = client.canTransact() && !restricted;
  const isPending = result?.state === 'pending';
  const isAfterSales = isPending && result.afterSalesState !== undefined;

  return (
    <View>
      <SectionTitle>选择充值金额</SectionTitle>
      {catalogue ? (
        <AmountTiles>
          {catalogue.packs.map((pack) => (
            <AmountTile
              key={pack.id}
              priceMinor={pack.priceMinor}
              note={`${pack.diamondAmount} 钻`}
              label={`${serverMoney(pack.priceMinor)} · ${pack.diamondAmount} 钻`}
              selected={selection?.packId === pack.id && selection.amountMinor === undefined}
              disabled={busy}
              onPress={() => recharge.choosePack(pack)}
            />
          ))}
        </AmountTiles>
      ) : (
        <Notice>正在获取充值价格，请稍候。</Notice>
      )}
      {catalogue?.options.custom && (
        <Field
          inputMode="numeric"
          placeholder="自定义金额：1–1000 整元"
          value={customText}
          onChangeText={recharge.typeAmount}
        />
      )}
      {customText !== '' && !selection && <Notice>请输入页面所示范围内的整数金额。</Notice>}
      {selection && (
        <Text style={styles.line}>
          {`目录金额 ${serverMoney(selection.priceMinor)} · ${selection.diamondAmount} 钻；最终金额和钻数以确认页面为准。`}
        </Text>
      )}
      <RechargeTerms
        sentences={[
          '普通充值 1 元 100 钻，实际金额和钻数以确认页面为准；钻石不能提现。',
          '点击微信充值表示已阅读充值须知。返回应用后请查看充值结果，余额和明细更新后才算到账；不要重复付款。',
        ]}
      />
      <AndroidWechatReadiness native={native} />
      <Button
        title={canRecharge ? '微信充值' : '充值暂未开放'}
        disabled={!canRecharge || !selection || busy || isAfterSales}
        onPress={() => void recharge.start()}
      />
      {!canRecharge && <Notice>{restricted ? '账户未确认或受限，暂不可充值。' : rechargeUnavailable}</Notice>}
      {result?.purchase && (
        <Text style={styles.line}>
          {`原单报价 ${serverMoney(result.purchase.pack.priceMinor)} · ${result.purchase.pack.diamondAmount} 钻`}
        </Text>
      )}
      {message !== '' && <Outcome>{message}</Outcome>}
      <Button title="查询原充值单" variant="light" disabled={busy} onPress={() => void recharge.restore()} />
      {isPending && !isAfterSales && (
        <>
          <Button
            title="继续原单支付"
            disabled={!canRecharge || busy}
            onPress={() => void recharge.resume()}
          />
          <Button
            title="关闭原支付单"
            variant="light"
            disabled={!canRecharge || busy}
            onPress={() => void recharge.close()}
          />
        </>
      )}
      <Button
        title="刷新充值目录"
        variant="light"
        disabled={busy}
        onPress={() => void recharge.readCatalogue()}
      />
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  line: { ...socialTypography.meta, color: palette.secondaryText, marginVertical: 8 },
}));
