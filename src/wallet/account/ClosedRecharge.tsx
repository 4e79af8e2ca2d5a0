import { View } from 'react-native';

import { Button, Field, Notice, SectionTitle } from '../../ui/widgets';
import { AmountTile, AmountTiles } from '../recharge/AmountTile';
import { RechargeTerms } from '../recharge/RechargeTerms';

/** Stands where a build without WeChat would sell diamonds, and sells none. */
export function ClosedRecharge() {
  return (
    <>
      <SectionTitle>选择充值金额</SectionTitle>
      <AmountTiles>
        {[100, 200, 500, 1000].map((yuan) => (
          <AmountTile
            key={yuan}
            priceMinor={yuan * 100}
            note="正在获取价格"
            label={`选择${yuan}元`}
            disabled
          />
        ))}
      </AmountTiles>
      <Field placeholder="自定义金额：1–1000 整元" editable={false} />
      <View style={above}>
        <Button title="获取自定义报价" variant="light" disabled />
      </View>
      <RechargeTerms
        sentences={[
          '普通充值为 1 元 100 钻，实际金额和钻数以确认页面为准。钻石可用于平台支持的消费，不能用于提现。',
          '点击下方充值按钮表示已阅读充值须知；充值结果确认、余额更新后才算到账。取消支付或网络中断后请查看原订单，勿重复付款。',
        ]}
      />
      <Button title="充值暂未开放" disabled />
      <Notice>此渠道仅允许独立 Google Play 计费，不会切换微信。</Notice>
    </>
  );
}

const above = { marginBottom: 12 };
