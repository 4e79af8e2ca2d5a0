import { Text, View } from 'react-native';

import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTypography } from '../../ui/tokens';
import { Button, Notice } from '../../ui/widgets';
import type { PaidPostUnlock } from './createPaidPostUnlock';
import {
  paidPostConditions,
  type PaidPostFacts,
  type PaidPostState,
  paidPostStatus,
} from './paidPostConditions';

interface PaidPostPurchaseProps {
  state: PaidPostState;
  facts: PaidPostFacts;
  unlock: Pick<PaidPostUnlock, 'pay' | 'readAccount' | 'recharge'>;
  canRecharge: boolean;
}

/** The price of a locked post beside the reader's diamonds, and the way to pay it. */
export function PaidPostPurchase({ state, facts, unlock, canRecharge }: PaidPostPurchaseProps) {
  const styles = useStyles();
  const { wallet, accountLoading, accountError, busy } = state;
  const { mayPay, offersRecharge } = paidPostConditions(state, facts);
  const noBalance = accountLoading ? '正在读取钻石账户…' : '钻石余额尚未读取';
  const isWaiting = busy || accountLoading;
  return (
    <>
      <View style={styles.amounts}>
        <Text style={styles.price}>{`当前价格：${facts.offer.diamondAmount} 钻`}</Text>
        <Text style={styles.balance}>{wallet ? `可用余额：${wallet.availableDiamonds} 钻` : noBalance}</Text>
      </View>
      {accountError !== '' && (
        <>
          <Notice danger>{accountError}</Notice>
          <Button title="重新读取账户" variant="light" disabled={isWaiting} onPress={unlock.readAccount} />
        </>
      )}
      <Button title="钻石支付" disabled={busy || !mayPay} onPress={() => void unlock.pay()} />
      {canRecharge && offersRecharge && (
        <Button title="前往钻石账户" variant="light" disabled={isWaiting} onPress={() => unlock.recharge()} />
      )}
      <Notice>{paidPostStatus(state, facts)}</Notice>
    </>
  );
}

const useStyles = paletteStyles((palette) => ({
  amounts: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'baseline',
    justifyContent: 'space-between',
    columnGap: 12,
    marginVertical: 8,
  },
  price: { ...socialTypography.button, color: palette.accent },
  balance: { ...socialTypography.meta, color: palette.secondaryText },
}));
