import { useRef, useState } from 'react';
import { Text } from 'react-native';

import type { WechatNativePort } from '../../core/finance/wechatPay';
import { androidStatusLabel } from '../../core/messages/mobileErrorMessage';
import type { AndroidDistribution } from '../../core/release/runtimeConfig';
import { useReading } from '../../core/useReading';
import type { Navigate } from '../../navigation/routes';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTypography } from '../../ui/tokens';
import { Button, Card, Header, Notice, Screen, SectionTitle } from '../../ui/widgets';
import { ContractRechargeSection } from '../contract/ContractRechargeSection';
import type { DiamondPaymentContract } from '../contract/diamondPaymentContract';
import { useContractRecharge } from '../contract/useContractRecharge';
import type { ConsumerOrder } from '../orders/consumerOrder';
import { AndroidRechargePanel } from '../recharge/panel/AndroidRechargePanel';
import type { DomesticRechargeClient } from '../recharge/createDomesticRechargeClient';
import type { AndroidDiamondReadClient } from './createAndroidDiamondReadClient';
import { DiamondBalance } from './DiamondBalance';
import { androidDiamondLedgerLabel, type DiamondLedgerEntry } from './diamondLedger';
import { RecordList } from './RecordList';
import { useDiamondLedger, useMemberOrders } from './useMemberLists';

export interface AndroidDiamondScreenProps {
  client: AndroidDiamondReadClient;
  distribution: AndroidDistribution;
  navigate: Navigate;
  rechargeClient?: DomesticRechargeClient;
  /** Sells diamonds by quote where there is no recharge client. */
  contract?: DiamondPaymentContract;
  native?: WechatNativePort;
}

/** A member's diamonds: balance, recharge, every movement, and what was bought. */
export function AndroidDiamondScreen(props: AndroidDiamondScreenProps) {
  const { mode, scopeKey } = props.client;
  return <DiamondAccount key={`${mode}:${scopeKey}:${props.distribution}`} {...props} />;
}

function DiamondAccount(props: AndroidDiamondScreenProps) {
  const { client, distribution, navigate, rechargeClient, contract, native } = props;
  const [reloads, setReloads] = useState(0);
  const reload = () => setReloads((count) => count + 1);
  const balance = useReading([client, reloads], { read: client.wallet, failure: '余额读取失败' });
  const ledger = useDiamondLedger(client);
  const orders = useMemberOrders(client);
  const refresh = () => {
    reload();
    ledger.refresh();
    orders.refresh();
  };
  const lastCredited = useRef('');
  const onCredited = (orderId: string) => {
    if (orderId === lastCredited.current) return;
    lastCredited.current = orderId;
    refresh();
  };
  const restricted = balance.value?.accountRestricted !== false;
  const byContract = useContractRecharge({
    accountId: client.accountId,
    distribution,
    contract: rechargeClient ? undefined : contract,
    native,
    restricted,
    reloads,
    onCredited,
  });

  return (
    <Screen>
      <Header
        eyebrow="DIAMOND ACCOUNT"
        title="钻石账户"
        action={<Button title="返回" variant="light" onPress={() => navigate('account')} />}
      />
      <DiamondBalance balance={{ ...balance, reload }} isFixture={client.mode === 'fixture'} />
      {rechargeClient ? (
        <AndroidRechargePanel
          client={rechargeClient}
          restricted={restricted}
          onCredited={onCredited}
          native={native}
        />
      ) : (
        <ContractRechargeSection recharge={byContract} distribution={distribution} />
      )}
      <Button title="刷新账户" variant="light" disabled={byContract.busy} onPress={refresh} />

      <SectionTitle>钻石流水</SectionTitle>
      <RecordList list={ledger} name="钻石流水" emptyMessage="暂无钻石流水" moreTitle="更多流水">
        {(entry) => <LedgerCard key={entry.id} entry={entry} />}
      </RecordList>

      <SectionTitle>我的订单</SectionTitle>
      <Button title="查看我的订单" variant="light" onPress={() => navigate('orders')} />
      <Text style={useStyles().note}>这里显示消费订单；如需查看充值记录，请使用上方充值入口。</Text>
      <RecordList list={orders} name="订单" emptyMessage="暂无消费订单" moreTitle="更多订单">
        {(order) => <OrderCard key={order.id} order={order} />}
      </RecordList>

      <Notice>
        付费图文请进入内容详情核对报价与支付资格。打赏、充值及售后按各自能力独立开放，本页不自行开放提现。
      </Notice>
      <Button title="收益与提现记录" variant="light" onPress={() => navigate('earnings')} />
    </Screen>
  );
}

function LedgerCard({ entry }: { entry: DiamondLedgerEntry }) {
  const styles = useStyles();
  const { type, delta, balanceAfter, createdAt } = entry;
  return (
    <Card style={styles.record}>
      <Text style={styles.title}>
        {`${androidDiamondLedgerLabel(type)} · `}
        <Text style={[styles.delta, delta > 0 && styles.gained]}>{`${delta > 0 ? '+' : ''}${delta} 钻`}</Text>
      </Text>
      <Text style={styles.meta}>{`变动后余额：${balanceAfter} 钻`}</Text>
      <Text style={styles.meta}>{createdAt}</Text>
    </Card>
  );
}

function OrderCard({ order }: { order: ConsumerOrder }) {
  const styles = useStyles();
  return (
    <Card style={styles.record}>
      <Text style={styles.title}>{order.subjectTitle}</Text>
      <Text style={styles.meta}>{`${order.orderNo} · ${androidStatusLabel('order', order.status)}`}</Text>
    </Card>
  );
}

const useStyles = paletteStyles((palette) => ({
  record: { paddingVertical: 12 },
  title: { ...socialTypography.feedBody, color: palette.text },
  delta: { fontWeight: '600', fontVariant: ['tabular-nums'] },
  gained: { color: palette.success },
  meta: { ...socialTypography.meta, color: palette.secondaryText, marginTop: 2 },
  note: { ...socialTypography.meta, color: palette.secondaryText, marginTop: 12 },
}));
