/*
 * Drives the diamond checkout by hand and prints its state. StoreBench finds the store and, if it
 * has a purchase flow, passes that flow to Checkout, which subscribes to it and offers refresh,
 * recover and one button per pack. Without a flow there is just a notice.
 */
import type { ApplePurchaseV2Flow } from '../../../../ios/store/apple/createApplePurchaseV2Flow';
import { useApplePurchaseV2State } from '../../../../ios/store/apple/useApplePurchaseV2';
import { useIOSLedgerRevision, useOptionalStorePurchases } from '../../../../ios/store/useStorePurchases';
import { Button, ButtonRow, Notice, RecordCard, Screen, SpacedButton } from '../../../../ui/widgets';

/** Bare buttons for the checkout of diamonds, which no screen offers. */
export function StoreBench() {
  const store = useOptionalStorePurchases();
  return (
    <Screen>
      {store?.applePurchaseV2 ? (
        <>
          <Checkout flow={store.applePurchaseV2} userId={store.ownerUserId} />
          <SpacedButton
            title="restoreOwnedPurchases"
            variant="light"
            onPress={() => void store.restoreOwnedPurchases()}
          />
        </>
      ) : (
        <Notice>The store is only there under #ios-open.</Notice>
      )}
    </Screen>
  );
}

/**
 * A component of its own, because its hooks need a flow: StoreBench may have none, and a hook
 * can't be called conditionally there.
 */
function Checkout({ flow, userId }: { flow: ApplePurchaseV2Flow; userId: string }) {
  const { packs, prices, pending, lastCompleted, busy, message } = useApplePurchaseV2State(flow);
  const lines = [
    `pending: ${pending?.phase ?? 'none'}`,
    `lastCompleted: ${lastCompleted?.quote.name ?? 'none'}`,
    `ledger revision: ${useIOSLedgerRevision(userId)}`,
  ];
  // Makes a press handler of an async operation. The empty catch keeps a failure from surfacing as
  // an unhandled rejection; what the user reads is the flow's own message.
  const attempt = (operation: () => Promise<void>) => () => void operation().catch(() => {});
  // refresh and recover are passed without their object, so they must not depend on "this". A
  // pack's price is looked up by productId, not by packId. Until one is known, the button shows a
  // dash and stays disabled, so no purchase starts without a price on display.
  return (
    <>
      {message !== '' && <Notice>{message}</Notice>}
      <RecordCard title="snapshot" lines={lines} />
      <ButtonRow>
        <Button title="refresh" variant="light" disabled={busy} onPress={attempt(flow.refresh)} />
        <Button title="recover" variant="light" disabled={busy} onPress={attempt(flow.recover)} />
      </ButtonRow>
      {packs.map((pack) => (
        <SpacedButton
          key={pack.packId}
          title={`${pack.name} · ${prices.get(pack.productId) ?? '—'}`}
          disabled={busy || !prices.has(pack.productId)}
          onPress={attempt(() => flow.start(pack))}
        />
      ))}
    </>
  );
}
