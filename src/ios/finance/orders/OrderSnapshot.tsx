import { Text, View } from 'react-native';

import { percentText } from '../../../core/money';
import { useRecordStyles } from '../../../ui/useRecordStyles';
import { Card, SectionTitle } from '../../../ui/widgets';
import { plainMoney, UNKNOWN_VALUE } from '../plainValues';
import { AmountCard } from './AmountCard';
import { channelLabel, dotted, orderKicker, type ShownOrder } from './orderRecords';

const AMOUNTS = [
  ['用户实付', 'paidMinor'],
  ['渠道实际手续费', 'channelFeeMinor'],
  ['可分配净额', 'distributableMinor'],
] as const;

const STEPS = [
  ['履约完成', 'fulfillmentCompletedAt'],
  ['退款观察期结束并完成真实性核验', 'truthVerifiedAt'],
  ['T+3 结算', 'settledAt'],
] as const;

const rate = (bps: number | null) => (bps === null ? UNKNOWN_VALUE : percentText(bps));

/** What was fixed when the order was placed, and how far it has come since. */
export function OrderSnapshot({ order }: { order: ShownOrder }) {
  const styles = useRecordStyles();
  const { money } = order;
  return (
    <>
      <AmountCard
        kicker={orderKicker(order)}
        title={order.subjectTitle}
        lines={[order.orderNo]}
        minor={money.paidMinor}
      >
        <Text style={styles.meta}>{dotted(order.createdAt, channelLabel(order))}</Text>
      </AmountCard>
      <SectionTitle>金额与规则快照</SectionTitle>
      <Card style={styles.lines}>
        {AMOUNTS.map(([title, field]) => (
          <View key={field} style={styles.spread}>
            <Text style={[styles.body, styles.wide]}>{title}</Text>
            <Text style={styles.name}>{plainMoney(money[field])}</Text>
          </View>
        ))}
        <Text style={styles.meta}>
          {`平台服务费率 ${rate(money.platformFeeBps)} · 收益方比例 ${rate(money.beneficiaryBps)} · 风险准备金 ${rate(money.reserveBps)}`}
        </Text>
      </Card>
      <SectionTitle>履约与结算进度</SectionTitle>
      <Card style={styles.lines}>
        {STEPS.map(([title, field]) => (
          <View key={field} style={styles.spread}>
            <Text style={styles.accent}>{order[field] ? '✓' : '○'}</Text>
            <View style={styles.wide}>
              <Text style={styles.body}>{title}</Text>
              <Text style={styles.meta}>{order[field] || '等待前序条件完成'}</Text>
            </View>
          </View>
        ))}
      </Card>
    </>
  );
}
