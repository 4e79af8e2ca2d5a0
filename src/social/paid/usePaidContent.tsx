import { type ReactNode, useRef, useState } from 'react';

import { useAndroidClientLease } from '../../core/currentness/useAndroidClientLease';
import { recordOf } from '../../core/json';
import { textOf } from '../../core/text';
import type { Navigate } from '../../navigation/routes';
import { AndroidNativePaymentPanel } from '../../wallet/nativeCommerce/panel/AndroidNativePaymentPanel';
import { nativePaymentChoiceForPost } from '../../wallet/nativeCommerce/panel/nativePaymentChoice';
import { AndroidPaidPostAttachments } from './AndroidPaidPostAttachments';
import { AndroidPaidPostPanel } from './AndroidPaidPostPanel';
import { AndroidPaidPostWechatStatus } from './AndroidPaidPostWechatStatus';
import { openPaidPost } from './openPaidPost';

interface PaidContentOptions {
  accountId: string;
  token: string;
  postId: string;
  navigate: Navigate;
  paidContentEnabled: boolean;
}

type Reload = () => Promise<void>;

/** Answers what draws the paid part of a post. Its account, its token and its post never change. */
export function usePaidContent(options: PaidContentOptions): (post: unknown, reload: Reload) => ReactNode {
  const { accountId, token, postId, navigate, paidContentEnabled } = options;
  const { isCurrent } = useAndroidClientLease(postId);
  const enabled = useRef(paidContentEnabled);
  // Already now: what is drawn below asks the clients for it.
  enabled.current = paidContentEnabled;
  const [{ gateway, wallet, journal, commerce, native, domestic }] = useState(() =>
    openPaidPost({ accountId, token, postId, isCurrent, isEnabled: () => enabled.current }),
  );

  function wechatPayment(post: unknown, reload: Reload) {
    const choice = nativePaymentChoiceForPost(post);
    return choice && commerce.canPay() ? (
      <AndroidNativePaymentPanel
        accountId={accountId}
        choice={choice}
        client={commerce}
        enabled={paidContentEnabled}
        onOrders={(orderId) => navigate('orders', orderId)}
        onRefresh={reload}
      />
    ) : (
      <AndroidPaidPostWechatStatus
        postId={postId}
        communityId={textOf(recordOf(post).communityId)}
        domestic={domestic}
        transactionsAllowed={paidContentEnabled}
        client={commerce}
        native={native}
        onOrders={() => navigate('orders')}
      />
    );
  }

  return (post, reload) => (
    <AndroidPaidPostPanel
      post={post}
      client={gateway}
      wallet={wallet}
      recovery={journal}
      onRefresh={reload}
      onRecharge={() => navigate('diamonds')}
      canDebit={paidContentEnabled}
      domestic={domestic}
      wechatStatus={wechatPayment(post, reload)}
      privateAttachments={<AndroidPaidPostAttachments accountId={accountId} token={token} post={post} />}
    />
  );
}
