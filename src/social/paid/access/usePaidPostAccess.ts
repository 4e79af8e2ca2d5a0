import { useEffect, useMemo, useState } from 'react';

import { useOperation } from '../../../core/currentness/useOperation';
import { isConfirmed } from '../../../core/isConfirmed';
import { userFacingError } from '../../../core/messages/userFacing';
import { useLatest } from '../../../navigation/useLatest';
import { type PaidPostQuote, UNCONFIRMED } from './createPaidPostUnlockClient';
import { openPaidPostUnlock } from './openPaidPostUnlock';

export interface UnlockOptions {
  token: string;
  accountId: string;
  /** Whether diamonds may be taken now. */
  enabled: boolean;
  onUnlocked: () => Promise<void>;
  onRecharge: () => void;
}

const unconfirmed = (error: unknown) =>
  userFacingError(error, UNCONFIRMED, { payment: true, operation: 'write' });
const unpriced = (error: unknown) =>
  userFacingError(error, '暂时无法核对价格', { payment: true, operation: 'read' });

export function usePaidPostAccess(postId: string, offerId: string, options: UnlockOptions) {
  const { accountId, token } = options;
  const latest = useLatest(options);
  const { isCurrent, busy, message, run, say } = useOperation([accountId, token, postId, offerId], {
    sentenceFor: unpriced,
    followsForeground: false,
  });
  const client = useMemo(() => {
    const enabled = () => latest.current.enabled;
    return openPaidPostUnlock({ accountId, token, postId, offerId, current: isCurrent, enabled });
  }, [accountId, token, postId, offerId, isCurrent, latest]);

  const [isPending, setPending] = useState(false);
  useEffect(() => {
    setPending(false);
    client.hasPending().then(setPending, () => {
      if (!isCurrent()) return;
      setPending(true);
      say('购买记录暂时无法读取，请先查询原购买，不要再次付款');
    });
  }, [client, isCurrent, say]);

  async function recover(): Promise<string | void> {
    const isProven = await client.recover(postId, offerId);
    setPending(false);
    return isProven ? latest.current.onUnlocked() : '未找到待处理购买，请刷新内容后查看';
  }

  async function offerRecharge({ diamondAmount, availableDiamonds }: PaidPostQuote): Promise<void> {
    const shortfall = `需要 ${diamondAmount} 钻，当前可用 ${availableDiamonds} 钻。`;
    const wanted = await isConfirmed('钻石余额不足', shortfall, { text: '查看钻石账户' });
    if (wanted && isCurrent()) latest.current.onRecharge();
  }

  async function buy(): Promise<string | void> {
    const quote = await client.quote(postId, offerId);
    if (quote.unlocked) return latest.current.onUnlocked();
    if (quote.availableDiamonds < quote.diamondAmount) return void offerRecharge(quote);
    const question = `将扣除 ${quote.diamondAmount} 钻，解锁当前图文。`;
    if (!(await isConfirmed('确认解锁', question, { text: '确认解锁' })) || !isCurrent()) return;
    const outcome = await client
      .confirm(quote)
      .then(() => latest.current.onUnlocked())
      .catch(unconfirmed);
    await client.hasPending().then(setPending, () => undefined);
    return outcome;
  }

  function unlock(): void {
    if (isPending) void run(recover, unconfirmed);
    else if (options.enabled) void run(buy);
    else say('当前测试包不发起正式扣钻，已有权益仍可阅读。');
  }

  return { busy, message, isPending, unlock };
}
