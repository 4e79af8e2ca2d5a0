/*
 * Draws the part of the diamond page where an amount is chosen and paid. The state and the actions
 * come from the recharge object; this component only decides what is shown and which controls
 * work. A member picks a tile or asks for a quote on a typed amount, and either way the resulting
 * quote is what gets confirmed and paid.
 */
import { View } from 'react-native';

import { serverMoney } from '../../core/money';
import type { AndroidDistribution } from '../../core/release/runtimeConfig';
import { Button, Field, Notice, Outcome, SectionTitle } from '../../ui/widgets';
import { AmountTile, AmountTiles } from '../recharge/panel/AmountTile';
import { RechargeTerms } from '../recharge/panel/RechargeTerms';
import { TILE_PRICES } from './diamondPaymentContract';
import type { ContractRecharge } from './useContractRecharge';

interface ContractRechargeSectionProps {
  recharge: ContractRecharge;
  /**
   * Decides whether an amount can be typed, which is domestic only, and which explanation appears
   * while recharging is closed.
   */
  distribution: AndroidDistribution;
}

export function ContractRechargeSection({ recharge, distribution }: ContractRechargeSectionProps) {
  // Two separate conditions: mayRecharge says whether recharging is open at all and sets the
  // button's title, while canPay decides whether the button can be pressed. lookUp is both the
  // action and the sign that there is something to look up.
  const { busy, message, choice, offers, mayRecharge, lookUp } = recharge;
  const { quote } = choice;
  return (
    <>
      <SectionTitle>选择充值金额</SectionTitle>
      <AmountTiles>
        {TILE_PRICES.map((price) => {
          // The tiles are fixed, the offers arrive later: a tile without an offer of exactly its
          // price stays disabled. It shows as selected when its offer is the very object held as
          // the quote, not merely one of equal price. Prices are in hundredths, so 10000 is
          // labelled 100元.
          const offer = offers.find(({ priceMinor }) => priceMinor === price);
          return (
            <AmountTile
              key={price}
              priceMinor={price}
              note={offer ? `${offer.diamonds} 钻` : '正在获取价格'}
              label={`选择${price / 100}元`}
              selected={offer === quote}
              disabled={!offer || !mayRecharge || busy}
              onPress={offer && (() => choice.select(offer))}
            />
          );
        })}
      </AmountTiles>
      <Field
        placeholder="自定义金额：1–1000 整元"
        keyboardType="number-pad"
        editable={distribution === 'domestic'}
        value={choice.text}
        onChangeText={choice.type}
      />
      <View style={above}>
        <Button
          title="获取自定义报价"
          variant="light"
          disabled={!recharge.canQuote}
          onPress={recharge.askQuote}
        />
      </View>
      {quote && (
        <Notice>{`${serverMoney(quote.priceMinor)} · ${quote.diamonds} 钻（以有效报价为准）`}</Notice>
      )}
      <RechargeTerms
        sentences={[
          '普通充值为 1 元 100 钻，实际金额和钻数以确认页面为准。钻石可用于平台支持的消费，不能用于提现。',
          '点击下方充值按钮表示已阅读充值须知；充值结果确认、余额更新后才算到账。取消支付或网络中断后请查看原订单，勿重复付款。',
        ]}
      />
      <Button
        title={mayRecharge ? '微信充值' : '充值暂未开放'}
        disabled={!recharge.canPay}
        onPress={recharge.pay}
      />
      {!mayRecharge && (
        <Notice>
          {distribution === 'google_play'
            ? '此渠道仅允许独立 Google Play 计费，不会切换微信。'
            : '充值暂不可用，你可以先查看账户余额、订单和收支明细。'}
        </Notice>
      )}
      {message !== '' && <Outcome>{message}</Outcome>}
      {lookUp && (
        <View style={between}>
          <Button title="查询原支付单" variant="light" disabled={busy} onPress={lookUp} />
        </View>
      )}
    </>
  );
}

const above = { marginBottom: 12 };
const between = { marginVertical: 12 };
