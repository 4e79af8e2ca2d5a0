import { Text, View } from 'react-native';

import { useLease } from '../../core/currentness/useLease';
import type { WechatNativePort } from '../../core/finance/wechatPay';
import { useReading } from '../../core/useReading';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTypography } from '../../ui/tokens';
import { Button, Notice, SectionTitle } from '../../ui/widgets';
import type { NativeCommerceClient } from '../../wallet/nativeCommerce/createAndroidNativeCommerceClient';
import { nativeCommerceCapabilityMessage } from '../../wallet/nativeCommerce/nativeCommerceCapability';
import { paidPostWechatStatus } from './paidPostWechatStatus';

export interface AndroidPaidPostWechatStatusProps {
  postId: string;
  communityId: string;
  domestic: boolean;
  transactionsAllowed: boolean;
  client: Pick<NativeCommerceClient, 'capability'>;
  native: Pick<WechatNativePort, 'inspect'> | null;
  onOrders: () => void;
}

async function checkConditions(
  props: AndroidPaidPostWechatStatusProps,
  signal: AbortSignal,
): Promise<string> {
  const { postId, communityId, domestic, transactionsAllowed, client, native } = props;
  const build = { domestic, transactionsAllowed };
  if (!domestic) return paidPostWechatStatus({ ...build, paymentsEnabled: null, inspection: null });
  const [capability, inspection = null] = await Promise.all([
    client.capability({ productType: 'paid_post', productId: postId, communityId }, signal),
    native?.inspect(),
  ]);
  if (!capability?.allowed) return nativeCommerceCapabilityMessage(capability);
  return paidPostWechatStatus({ ...build, paymentsEnabled: true, inspection });
}

/** Tells why a post can't be paid with WeChat now. It neither orders nor pays. */
export function AndroidPaidPostWechatStatus(props: AndroidPaidPostWechatStatusProps) {
  const { postId, communityId, domestic, transactionsAllowed, client, native, onOrders } = props;
  const styles = useStyles();
  const lease = useLease([postId, communityId, domestic, transactionsAllowed, client, native]);
  const { value, error, reload } = useReading([lease], {
    read: (signal) => checkConditions(props, signal),
    failure: () => '暂时无法检查微信付款条件，请重新检查；不会发起付款。',
    paused: !lease.active,
  });
  const status = value ?? error;
  return (
    <View>
      <SectionTitle>微信付款</SectionTitle>
      <Notice>{status || '正在检查微信付款条件…'}</Notice>
      <Button title="重新检查微信付款条件" variant="light" disabled={!status} onPress={reload} />
      <Button title="查看我的订单" variant="light" onPress={() => onOrders()} />
      <Text style={styles.note}>
        这里只核对付款条件和查看已有订单，不会跳转网页付款。内容尚未显示不等于付款失败，请勿重复付款。
      </Text>
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  note: { ...socialTypography.meta, color: palette.secondaryText, marginTop: 6 },
}));
