import { useEffect, useRef } from 'react';
import { Text, View } from 'react-native';

import { API_URL } from '../../core/api';
import { validateAndroidListPage } from '../../core/paging/listReply';
import { usePagedList } from '../../core/paging/usePagedList';
import type { Navigate } from '../../navigation/routes';
import { useSteadyCallback } from '../../navigation/useSteadyCallback';
import { onForeground } from '../../platform/foreground';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { AndroidPageSummary, AndroidSubpageHeader } from '../../ui/pageChrome';
import { Pressable } from '../../ui/Pressable';
import { Button, Card, Notice, Screen } from '../../ui/widgets';
import type { AndroidDiamondReadClient } from '../../wallet/account/createAndroidDiamondReadClient';
import type { ConsumerOrder } from '../../wallet/orders/consumerOrder';
import { androidOrderStatus } from '../../wallet/orders/orderDetail';
import { CardGap, CardLine } from './CardLine';
import { orderListReturn } from './ordersBack';
import { useWayBack } from './useWayBack';

export type OrderReadClient = Pick<AndroidDiamondReadClient, 'accountId' | 'scopeKey' | 'orders' | 'order'>;

interface OrderListProps {
  client: OrderReadClient;
  navigate: Navigate;
  onSelect: (orderId: string) => void;
  /** False under an open order, where the list keeps its rows and its place and reads nothing. */
  visible: boolean;
}

export function OrderList({ client, navigate, onSelect, visible }: OrderListProps) {
  const { backLabel, goBack } = useWayBack(navigate, orderListReturn);
  const list = usePagedList<ConsumerOrder>({
    scopeKey: client.scopeKey,
    identify: ({ id }) => id,
    paused: !visible,
    replaceOnRefresh: 'atReply',
    loadPage: async (page, pageSize, signal) =>
      validateAndroidListPage(await client.orders(page, pageSize, signal), page),
  });
  const { visibleItems: orders, loading, loadingMore, refreshError: error, moreError, hasMore } = list;

  const refresh = useSteadyCallback(() => {
    if (!loading) list.refresh();
  });
  useEffect(() => onForeground(refresh), [refresh]);

  // Two touches can land before the list is drawn again.
  const isOpening = useRef(false);
  useEffect(() => {
    if (visible) isOpening.current = false;
  }, [visible]);
  const open = useSteadyCallback((orderId: string) => {
    if (!visible || loading || isOpening.current || !orders.some(({ id }) => id === orderId)) return;
    isOpening.current = true;
    onSelect(orderId);
  });

  return (
    <Screen
      androidCompact
      virtualized
      refreshing={loading}
      onRefresh={() => !loading && list.pull()}
      loadingMore={loadingMore}
      moreError={moreError}
      onEndReached={list.loadMore}
      androidScrollKey={visible ? `orders:${API_URL}:${client.accountId}:${client.scopeKey}` : undefined}
    >
      <AndroidSubpageHeader title="我的订单" backLabel={backLabel} onBack={() => visible && goBack()} />
      <Notice>这里显示当前正式账号的消费订单，不是充值记录。支付、退款和分账操作暂不可用。</Notice>
      {error !== '' && (
        <>
          <Notice danger>
            {orders.length > 0 ? `${error} 当前显示的是上次加载的记录，请联网后刷新。` : error}
          </Notice>
          <Button title="重新加载订单" variant="light" disabled={loading} onPress={refresh} />
          <CardGap />
        </>
      )}
      {!loading && !error && orders.length === 0 && <AndroidPageSummary>暂无消费订单</AndroidPageSummary>}
      {orders.map((order) => (
        <OrderRow key={order.id} order={order} disabled={loading} onOpen={open} />
      ))}
      {hasMore && !moreError && (
        <Button title="加载更多订单" disabled={loading || loadingMore} onPress={list.loadMore} />
      )}
    </Screen>
  );
}

function OrderRow(props: { order: ConsumerOrder; disabled: boolean; onOpen: (orderId: string) => void }) {
  const { id, orderNo, subjectTitle, status } = props.order;
  const styles = useStyles();
  return (
    <Pressable
      role="button"
      aria-label={`查看订单 ${orderNo}`}
      accessibilityValue={{ text: `${subjectTitle}，${androidOrderStatus(status)}` }}
      accessibilityHint="打开原订单并查询最新状态"
      disabled={props.disabled}
      onPress={() => props.onOpen(id)}
      style={({ pressed }) => pressed && styles.pressed}
    >
      <Card style={styles.row}>
        <View style={styles.lines}>
          <CardLine strong>{subjectTitle}</CardLine>
          <CardLine>订单号：{orderNo}</CardLine>
          <CardLine>{androidOrderStatus(status)}（已记录）</CardLine>
        </View>
        <Text aria-hidden style={styles.chevron}>
          ›
        </Text>
      </Card>
    </Pressable>
  );
}

const useStyles = paletteStyles((palette) => ({
  pressed: { opacity: 0.7 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 12 },
  lines: { flex: 1 },
  chevron: { fontSize: 22, color: palette.secondaryText },
}));
